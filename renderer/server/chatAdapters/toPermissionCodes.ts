import type { PermissionCode, PermissionCodes } from './records';
import { isPayload } from './valueRules';

/**
 * The letters that each permission can have. "B" means every member, "G" the admins of the room and of the company, and
 * "S" only company admins. For inviting members, the server uses "Y" instead of "B" and "N" instead of "G".
 */
const LETTERS: Readonly<Record<PermissionCode, string>> = {
  other_member_invite: 'YN',
  can_view_member: 'BG',
  im_permission: 'BGS',
  important_msg_sender: 'BGS',
  thread_replies: 'BG',
};

/** Returns only the permissions whose value is one of the `LETTERS`. */
export function toPermissionCodes(value: unknown): PermissionCodes {
  const codes: PermissionCodes = {};
  if (!isPayload(value)) return codes;
  for (const code of Object.keys(LETTERS) as PermissionCode[]) {
    const letter = value[code];
    if (typeof letter === 'string' && letter.length === 1 && LETTERS[code].includes(letter)) codes[code] = letter;
  }
  return codes;
}
