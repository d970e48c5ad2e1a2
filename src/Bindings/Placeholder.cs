namespace Corelay.Bindings;
