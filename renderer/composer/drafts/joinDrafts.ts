/** True when `draft` contains `part` as whole lines. */
const holds = (draft: string, part: string) => `\n${draft}\n`.includes(`\n${part}\n`);

interface Drafts {
  /** The draft in the composer. */
  here: string;
  /** The draft on the server. */
  there: string;
  /**
   * True when the server had already stored the composer's draft. A different draft on the server is then newer,
   * because it was written on another device.
   */
  isHereSaved: boolean;
  /**
   * True when the server's draft is an older text from this composer. The user has changed or sent this text since, so
   * it must not appear again.
   */
  isThereOutdated: boolean;
}

/**
 * Merges the drafts of this device and the server. Returns the newer one, or both texts when it is unknown which one is
 * newer.
 */
export function joinDrafts({ here, there, isHereSaved, isThereOutdated }: Drafts): string {
  if (here === there || isThereOutdated) return here;
  if (!here || isHereSaved) return there;
  if (!there || holds(here, there)) return here;
  return holds(there, here) ? there : `${here}\n\n${there}`;
}
