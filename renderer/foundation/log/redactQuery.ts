/**
 * Removes texts from the query parameters of an address, so that the log doesn't contain what a user has searched for.
 */
export const redactQuery = (address: string): string =>
  address.replace(/([?&][^=&#]+=)([^&#]*)/g, (whole, name, value) => (/^[\d.,-]*$/.test(value) ? whole : `${name}…`));
