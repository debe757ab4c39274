/*
 * Defines the settings of a group chat with their choices, and filters other data down to these
 * settings. The filter takes its codes from the table, so a new row is also loaded and saved.
 */
import type { PermissionCode } from '../../server/chatAdapters/records';

interface GroupSetting {
  /** Key of the translated text. */
  label: string;
  code: PermissionCode;
  /** The choices for this setting. The first one is the default. */
  options: readonly { title: string; value: string }[];
}

/**
 * The value is a parameter because the same choice has different codes: "Y" for inviting, but "B"
 * for the other settings.
 */
const anyMember = (value: string) => ({ title: 'any_team_member', value });
const companyAdmins = { title: 'domain_admins_only', value: 'S' };
const allAdmins = (value: string) => ({ title: 'domain_team_admins_only', value });

export const groupChatSettingsTable: readonly GroupSetting[] = [
  {
    label: 'create_group_setting_text_1',
    code: 'other_member_invite',
    options: [anyMember('Y'), allAdmins('N')],
  },
  {
    label: 'create_group_setting_text_2',
    code: 'can_view_member',
    options: [anyMember('B'), allAdmins('G')],
  },
  {
    label: 'create_group_setting_text_3',
    code: 'im_permission',
    options: [anyMember('B'), companyAdmins, allAdmins('G')],
  },
  {
    label: 'create_group_setting_text_4',
    code: 'important_msg_sender',
    options: [anyMember('B'), companyAdmins, allAdmins('G')],
  },
];

const groupChatSettingKeys = groupChatSettingsTable.map(({ code }) => code);

/** Returns only those fields that are group settings. */
export function groupSettingsOf(values: unknown): Partial<Record<PermissionCode, string>> {
  // Null and undefined become an empty object, so the result is empty too.
  const given = (values ?? {}) as Partial<Record<PermissionCode, string>>;
  // Empty values are dropped as well. `{ im_permission: 'S', can_view_member: '', name: 'x' }`
  // gives `{ im_permission: 'S' }`.
  return Object.fromEntries(groupChatSettingKeys.flatMap((code) => (given[code] ? [[code, given[code]]] : [])));
}
