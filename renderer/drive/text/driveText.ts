import { translator } from '../../foundation/text/translator';
import { driveRoleSchema } from '../../server/apiSchemas/drive';

/** A text of the drive. Actions, roles and places are named by their ids. */
export const driveText = (id: string): string => translator.__(`drive_${id}`);

const GRANTS: string[] = [...driveRoleSchema.options, 'everyone', 'workspace_members', 'workspace_owners'];

/** A role, or all those who have one. What this client doesn't know bears the server's own name. */
export const driveGrantText = (id: string): string => (GRANTS.includes(id) ? driveText(id) : id);
