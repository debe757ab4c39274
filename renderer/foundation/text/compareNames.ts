/** Created only for the first comparison, because creating a collator is slow and would delay the app's start. */
let names: Intl.Collator | undefined;

/** Compares names and titles for sorting. Ignores accents and upper case, so that "Émile" is beside "emil". */
export function compareNames(one: string, other: string): number {
  names ??= new Intl.Collator(undefined, { sensitivity: 'base' });
  return names.compare(one, other);
}
