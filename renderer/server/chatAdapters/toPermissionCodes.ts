import type { PermissionCode, PermissionCodes } from './records';
import { isPayload } from './valueRules';

/**
 * Who may do it: B any member, G conversation and company admins, S company admins alone. For inviting members, Y and N
 * stand for the first two.
 */
const LETTERS: Readonly<Record<PermissionCode, string>> = {
  other_member_invite: 'YN',
  can_view_member: 'BG',
  im_permission: 'BGS',
  important_msg_sender: 'BGS',
  thread_replies: 'BG',
};

/** The codes whose letter means something for them. */
export function toPermissionCodes(value: unknown): PermissionCodes {
  const codes: PermissionCodes = {};
  if (!isPayload(value)) return codes;
  for (const code of Object.keys(LETTERS) as PermissionCode[]) {
    const letter = value[code];
    if (typeof letter === 'string' && letter.length === 1 && LETTERS[code].includes(letter)) codes[code] = letter;
  }
  return codes;
}
