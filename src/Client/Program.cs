// Runs the client; its result becomes the process's exit code.
return GameClient.Run(args);
