/** True when `draft` contains `part` as whole lines. */
const holds = (draft: string, part: string) => `\n${draft}\n`.includes(`\n${part}\n`);

interface Drafts {
  /** The draft in the composer. */
  here: string;
  /** The draft on the server. */
  there: string;
  /**
   * True when the server had the composer's draft. If the server's draft is different now, it was changed or sent on
   * another device.
   */
  isHereSaved: boolean;
  /** True when the server's draft was in this composer earlier, and was changed or sent here. */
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
