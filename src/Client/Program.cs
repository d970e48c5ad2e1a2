return Corelay.App.GameClient.Run(args);
