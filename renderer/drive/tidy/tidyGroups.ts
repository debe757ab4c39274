import type { TidyGroup, TidyProposal } from './tidySchemas';
import type { TidyState, TidyTarget } from './tidyState';

/*
 * Each file lies under a review key: that of a group of the proposal, that of a folder which the person chose, or this one.
 * The reducers and the review both place files, so the rules for it stand here.
 */
export const LEFT_KEY = 'left';

export const tidyFolderKey = (folderId: string): string => `folder:${folderId}`;

/** Null of a group that can take no files. */
export function tidyDestinationKind({ destination }: TidyGroup): 'new' | 'existing' | null {
  if (destination.kind === 'new') return 'new';
  return destination.kind === 'existing' && destination.id ? 'existing' : null;
}

/** By their keys, those that can take files. */
export const usableGroups = (proposal: TidyProposal | null): Map<string, TidyGroup> =>
  new Map(proposal?.groups.filter(tidyDestinationKind).map((group) => [group.key, group]));

/** Where a file goes that the person has sent somewhere; null when that place isn't there. */
export function targetKeyOf(target: TidyTarget | undefined, groups: Map<string, TidyGroup>): string | null {
  switch (target?.kind) {
    case 'left':
      return LEFT_KEY;
    case 'folder':
      return tidyFolderKey(target.id);
    case 'group':
      return groups.has(target.key) ? target.key : null;
    default:
      return null;
  }
}

/** By file id. */
export function tidyItemNames({ proposal }: Pick<TidyState, 'proposal'>): Record<string, string> {
  const files = [...(proposal?.groups.flatMap(({ items }) => items) ?? []), ...(proposal?.left ?? [])];
  return Object.fromEntries(files.map(({ id, name }) => [id, name]));
}
