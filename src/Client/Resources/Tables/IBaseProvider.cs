namespace Corelay.Resources;

/// <summary>Holds the records of the tables of one subject.</summary>
public interface IBaseProvider
{
    /// <summary>Reads the provider's own tables. A mistake in them ends the start-up with an exception that names it.</summary>
    void Load();

    /// <summary>Runs after every provider has loaded, for what needs other providers' tables.</summary>
    void Build()
    {
    }
}
