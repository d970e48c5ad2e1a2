// Does nothing and reports success to its caller as exit code 0.
return 0;
