/** Whether all that one draft says stands in the other, in lines of its own. */
const holds = (draft: string, part: string) => `\n${draft}\n`.includes(`\n${part}\n`);

interface Drafts {
  /** What stands in the composer. */
  here: string;
  /** What the server has. */
  there: string;
  /** The server had what stands in the composer: who has changed or sent it since did so elsewhere. */
  isHereSaved: boolean;
  /** What the server has once stood here, and was changed or sent here. */
  isThereOutdated: boolean;
}

/** What a chat's draft is, when it was written here and on another device: the newer one, or both when nobody can say. */
export function joinDrafts({ here, there, isHereSaved, isThereOutdated }: Drafts): string {
  if (here === there || isThereOutdated) return here;
  if (!here || isHereSaved) return there;
  if (!there || holds(here, there)) return here;
  return holds(there, here) ? there : `${here}\n\n${there}`;
}
