/** An address for the log, which tells what was asked for and not the words that a person has searched for. */
export const withoutWords = (address: string): string =>
  address.replace(/([?&][^=&#]+=)([^&#]*)/g, (whole, name, value) => (/^[\d.,-]*$/.test(value) ? whole : `${name}…`));
