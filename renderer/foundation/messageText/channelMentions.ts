import type { RootState } from '../store/store';
import { translator } from '../text/translator';

/** A channel that is mentioned in a message, with the details that the server has sent. */
export interface KnownChannel {
  id: number;
  name: string | null;
  isPrivate: boolean;
  archived: boolean;
}

interface ChannelInfo {
  name: string;
  archived: boolean;
}

type ChannelResolver = (roomId: number) => ChannelInfo | null | undefined;

export type ResolvedChannel =
  { kind: 'channel'; name: string; archived: boolean } | { kind: 'private' } | { kind: 'unknown'; label: string };

/**
 * Matches the name in the markup of a mention. Without the length limit, a long text of brackets would freeze the page.
 */
export const MARKUP_NAME = String.raw`\[([^\]]{1,1000})\]`;

export const channelMentionPattern = new RegExp(String.raw`#${MARKUP_NAME}\(channel:(\d+)\)`, 'g');

/** Replaces the name of a private channel in the markup of a mention if the name isn't known. */
const NAMELESS = 'private-channel';
const MARK = '](channel:';

const namesById = new Map<number, KnownChannel>();
let installedResolver: ChannelResolver | null = null;

/** Accepts a safe integer above 0 as a number or as digits. Returns null for anything else. */
export function positiveIdOrNull(value: unknown): number | null {
  const id = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : value;
  return Number.isSafeInteger(id) && (id as number) > 0 ? (id as number) : null;
}

export function parseMentionChannels(list: unknown): KnownChannel[] | undefined {
  if (!Array.isArray(list)) return undefined;
  const channels: KnownChannel[] = [];
  for (const entry of list) {
    const id = positiveIdOrNull(entry?.id);
    if (!id) continue;
    const name = typeof entry.name === 'string' && entry.name.trim() ? entry.name : null;
    channels.push({ id, name, isPrivate: entry.is_private === true, archived: entry.archived === true });
  }
  return channels;
}

export function rememberMentionChannels(channels: readonly KnownChannel[]): void {
  for (const channel of channels) {
    namesById.set(channel.id, { ...channel, name: channel.name ?? namesById.get(channel.id)?.name ?? null });
  }
}

export const clearMentionChannels = (): void => namesById.clear();

export function setChannelResolver(resolver: ChannelResolver | null): void {
  installedResolver = resolver;
}

/** Returns the current name of a channel. Null when it isn't in the user's chat list. */
export function channelInfoFromChats({ byId, chatIdsByRoom }: RootState['chats'], roomId: number): ChannelInfo | null {
  const chat = byId.get(chatIdsByRoom.get(roomId)?.[0]);
  const name = chat?.isChannel || chat?.roomType === 'channel' ? chat.name?.trim() : '';
  return name ? { name, archived: chat?.archived === true } : null;
}

export function resolveChannelMention(
  roomId: number,
  writtenName: string,
  known?: readonly KnownChannel[] | null,
  resolver: ChannelResolver | null = installedResolver,
): ResolvedChannel {
  const current = resolver?.(roomId);
  if (current?.name) return { kind: 'channel', name: current.name, archived: current.archived };
  const entry = known?.find(({ id }) => id === roomId) ?? namesById.get(roomId);
  if (entry?.name) return { kind: 'channel', name: entry.name, archived: entry.archived };
  if (entry?.isPrivate || writtenName === NAMELESS) return { kind: 'private' };
  return entry
    ? { kind: 'channel', name: writtenName, archived: entry.archived }
    : { kind: 'unknown', label: writtenName };
}

export function channelMentionLabel(channel: ResolvedChannel): string {
  if (channel.kind === 'private') return translator.__('chat_channel_mention_private');
  return `#${channel.kind === 'channel' ? channel.name : channel.label}`;
}

export function renderChannelMentions(text: string, known?: readonly KnownChannel[] | null): string {
  if (typeof text !== 'string' || !text.includes(MARK)) return text;
  return text.replace(channelMentionPattern, (markup: string, name: string, digits: string) => {
    const roomId = positiveIdOrNull(digits);
    return roomId ? channelMentionLabel(resolveChannelMention(roomId, name, known)) : markup;
  });
}

/** Removes brackets and line breaks from a name, because they would end the markup of a mention. */
export const markupName = (name: string | null | undefined): string => (name ?? '').replace(/[[\]\r\n]/g, ' ').trim();

export const makeChannelMention = (roomId: number | string, name: string | null | undefined): string =>
  `#[${markupName(name) || NAMELESS}](channel:${roomId})`;

export function hasChannelMentions(text: unknown): boolean {
  return typeof text === 'string' && text.includes(MARK) && text.search(channelMentionPattern) >= 0;
}
