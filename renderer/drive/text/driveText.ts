import { translator } from '../../foundation/text/translator';
import { driveRoleSchema } from '../../server/apiSchemas/drive';

/**
 * Returns the translation of `drive_<id>`. The ID can be an action, a role or a list, for example "rename" or "trash".
 */
export const driveText = (id: string): string => translator.__(`drive_${id}`);

const GRANTS: string[] = [...driveRoleSchema.options, 'everyone', 'workspace_members', 'workspace_owners'];

/** Returns the translated name of a role, or of a group such as "everyone". An unknown ID is returned unchanged. */
export const driveGrantText = (id: string): string => (GRANTS.includes(id) ? driveText(id) : id);
