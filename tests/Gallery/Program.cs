using Engine;

string picture = args.Length > 0 ? args[0] : "gallery.png";
File.WriteAllBytes(picture, FirstPicture.Show("河边的村庄,灯火初上"));
Console.WriteLine(picture);
return 0;
