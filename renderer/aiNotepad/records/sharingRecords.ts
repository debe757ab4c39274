import { z } from 'zod';
import { isRecord } from '../../../common/isRecord';
import {
  listOf,
  nullishNumber,
  nullishText,
  number,
  numberOrText,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
  textList,
} from '../../server/apiSchemas/schemaParts';
import type { Id } from '../../server/endpoints/pathParts';
import type { RecordOf } from './RecordOf';

export interface ShareTarget {
  kind: 'note' | 'notebook';
  id: Id;
}

export type MemberRole = 'owner' | 'editor' | 'viewer';
export type GrantedRole = Exclude<MemberRole, 'owner'>;

/**
 * Only the user ID is required. If a member were dropped because of another missing field, a shared note could look
 * private.
 */
const memberRow = z.looseObject({
  id: optionalNumber,
  user_id: number,
  name: optionalText,
  initials: optionalText,
  color: optionalText,
  avatar_url: nullishText,
  /** A `MemberRole`, or a role that this app doesn't know. */
  role: optionalText,
  is_owner: optionalFlag,
  email: nullishText,
  shared_at: nullishText,
  active: optionalFlag,
});

const notebookReaderRow = z.looseObject({
  user_id: number,
  name: text,
  avatar_url: nullishText,
  email: nullishText,
  active: optionalFlag,
});
type NotebookReaderRow = RecordOf<typeof notebookReaderRow>;

export const rosterResponse = z.looseObject({
  members: listOf(memberRow),
  notebook_readers: listOf(notebookReaderRow).optional(),
  notebook: z.looseObject({ id: numberOrText, title: text }).nullish(),
});

export interface NotepadMember {
  /** Empty when the server hasn't sent an ID. */
  user_id: string;
  role: MemberRole;
  id?: Id;
  name?: string;
  email?: string;
  initials?: string;
  color?: string;
  avatar_url?: string | null;
  is_owner?: boolean;
  /** False for people who have left the company. */
  active?: boolean;
  shared_at?: string;
  added_at?: string;
}

/** A person who can read a note because they can read its notebook. */
export interface NotebookReader {
  user_id: string;
  name: string;
  email?: string;
  avatar_url?: string | null;
  active?: boolean;
}

export interface MemberRoster {
  members: NotepadMember[];
  notebookReaders: NotebookReader[] | null;
  notebook: { id: Id; title: string } | null;
}

const copied = (row: Record<string, unknown>, names: readonly string[]) =>
  Object.fromEntries(names.filter((name) => row[name] !== undefined).map((name) => [name, row[name]]));

const contact = ({ email, active }: Record<string, unknown>) => ({
  ...(typeof email === 'string' && email && { email }),
  ...(typeof active === 'boolean' && { active }),
});

export function toNotepadMember(value: unknown): NotepadMember {
  const row = isRecord(value) ? value : {};
  const sharedAt = row.shared_at;
  return {
    ...copied(row, ['name', 'avatar_url', 'id', 'initials', 'color', 'is_owner']),
    ...contact(row),
    ...(typeof sharedAt === 'string' && { shared_at: sharedAt, added_at: sharedAt }),
    user_id: row.user_id == null ? '' : String(row.user_id),
    role: (row.role as MemberRole) ?? 'viewer',
  };
}

export const toNotebookReader = (row: NotebookReaderRow): NotebookReader => ({
  ...copied(row, ['avatar_url']),
  ...contact(row),
  user_id: String(row.user_id),
  name: row.name,
});

export const attendeesResponse = z.looseObject({
  added: listOf(memberRow).default([]),
  skipped: listOf(memberRow).default([]),
  /** Email addresses of attendees who aren't colleagues. */
  unmatched: textList.default([]),
  message: nullishText,
});

export interface ShareCandidate {
  user_id: string;
  name: string;
  email?: string;
  avatar_url?: string;
}

export const chatSections = ['summary', 'insights', 'action_items'] as const;
export type ChatSection = (typeof chatSections)[number];
const chatSectionList = z.array(z.enum(chatSections));

export const SendToChatReceipt = z.object({
  status: z.literal('queued'),
  room_id: number,
  meeting_id: number,
  sections: chatSectionList,
  client_uuid: text.nullable(),
});
export type SendToChatReceipt = z.infer<typeof SendToChatReceipt>;

export const SuggestedChat = z.looseObject({
  room_id: number,
  name: text,
  kind: z.enum(['direct', 'group', 'channel']).catch('group'),
  member_count: nullishNumber,
  /** Number of people in the chat, and how many of them can open the note. */
  audience: z.looseObject({ total: nullishNumber, can_open_note: nullishNumber }).nullish(),
});
export type SuggestedChat = RecordOf<typeof SuggestedChat>;

export const suggestedChatResponse = z.looseObject({ chat: SuggestedChat.nullable() });
