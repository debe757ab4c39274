import type { TidyGroup, TidyProposal } from './tidySchemas';
import type { TidyState, TidyTarget } from './tidyState';

/*
 * In the tidy-up tool, each file has a key that says where it goes: the key of a proposed group, `tidyFolderKey` of a
 * folder that the user has chosen, or `STAYS_KEY` if the file stays.
 */
export const STAYS_KEY = 'left';

export const tidyFolderKey = (folderId: string): string => `folder:${folderId}`;

/**
 * Returns whether the proposed folder of a group exists or will be created. Null when the server's data about the
 * folder is incomplete, so that no files can be moved there.
 */
export function tidyDestinationKind({ destination }: TidyGroup): 'new' | 'existing' | null {
  if (destination.kind === 'new') return 'new';
  return destination.kind === 'existing' && destination.id ? 'existing' : null;
}

/** Returns the proposed groups whose files can be moved, keyed by the group's `key`. */
export const usableGroups = (proposal: TidyProposal | null): Map<string, TidyGroup> =>
  new Map(proposal?.groups.filter(tidyDestinationKind).map((group) => [group.key, group]));

/**
 * Returns the key of the group or folder that the user has chosen for a file. Null when they have chosen none, or when
 * the group doesn't exist.
 */
export function targetKeyOf(target: TidyTarget | undefined, groups: Map<string, TidyGroup>): string | null {
  switch (target?.kind) {
    case 'left':
      return STAYS_KEY;
    case 'folder':
      return tidyFolderKey(target.id);
    case 'group':
      return groups.has(target.key) ? target.key : null;
    default:
      return null;
  }
}

/** Returns the names of all files in the proposal, keyed by file ID. */
export function tidyItemNames({ proposal }: Pick<TidyState, 'proposal'>): Record<string, string> {
  const files = [...(proposal?.groups.flatMap(({ items }) => items) ?? []), ...(proposal?.left ?? [])];
  return Object.fromEntries(files.map(({ id, name }) => [id, name]));
}
