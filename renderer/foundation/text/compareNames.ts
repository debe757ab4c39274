/** Made for the first comparison: the browser reads its table of letters for it, and no start has to wait for that. */
let names: Intl.Collator | undefined;

/** The order of names and titles: "Émile" stands beside "emil". */
export function compareNames(one: string, other: string): number {
  names ??= new Intl.Collator(undefined, { sensitivity: 'base' });
  return names.compare(one, other);
}
