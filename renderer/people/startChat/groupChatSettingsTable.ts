import type { PermissionCode } from '../../server/chatAdapters/records';

interface GroupSetting {
  /** A text key. */
  label: string;
  code: PermissionCode;
  /** The first is the usual one. */
  options: readonly { title: string; value: string }[];
}

const anyMember = (value: string) => ({ title: 'any_team_member', value });
const companyAdmins = { title: 'domain_admins_only', value: 'S' };
const allAdmins = (value: string) => ({ title: 'domain_team_admins_only', value });

/** Who may do what in a group, as its admins choose it. */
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

/** Those of the codes that a group's settings are made of. */
export function groupSettingsOf(values: unknown): Partial<Record<PermissionCode, string>> {
  const given = (values ?? {}) as Partial<Record<PermissionCode, string>>;
  return Object.fromEntries(groupChatSettingKeys.flatMap((code) => (given[code] ? [[code, given[code]]] : [])));
}
