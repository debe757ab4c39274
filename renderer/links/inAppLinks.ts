import { isTenantUrl, readAddress } from '../foundation/isTenantUrl';

export interface ChatLinkTarget {
  roomId: number;
  messageId: number | null;
  threadRootId?: number;
}

export interface DriveLinkTarget {
  driveId: string;
  itemId: string | null;
  parentId: string | null;
}

function wholeNumber(text: string | null | undefined): number | null {
  const value = /^\d+$/.test(text ?? '') ? Number(text) : 0;
  return value > 0 && Number.isSafeInteger(value) ? value : null;
}

/** Returns the parts of a URL if it belongs to the company and its path matches. Otherwise null. */
function match(url: string, domain: string, path: RegExp): { address: URL; groups: Record<string, string> } | null {
  const address = isTenantUrl(url, domain) ? readAddress(url) : null;
  const found = address && path.exec(address.pathname);
  return found ? { address, groups: found.groups ?? {} } : null;
}

export function parseChatLink(url: string, domain: string): ChatLinkTarget | null {
  const found = match(url, domain, /^(?:\/apps\/chat\/rooms|\/m\/apps\/chat)\/(?<room>\d+)\/?$/);
  const roomId = wholeNumber(found?.groups.room);
  if (!found || roomId === null) return null;
  const { searchParams, hash } = found.address;
  const messageId = wholeNumber(searchParams.get('message')) ?? wholeNumber(/^#message-(\d+)$/.exec(hash)?.[1]);
  const threadRootId = wholeNumber(searchParams.get('thread'));
  return { roomId, messageId, ...(threadRootId === null ? {} : { threadRootId }) };
}

export function parseDriveLink(url: string, domain: string): DriveLinkTarget | null {
  const path = /^(?:\/m)?\/apps\/drive\/drives\/(?<drive>[1-9]\d*)(?:\/items(?:\/(?<item>[1-9]\d*))?)?\/?$/;
  const found = match(url, domain, path);
  if (!found) return null;
  const parentId = found.address.searchParams.get('parent_id');
  if (parentId && !/^[1-9]\d*$/.test(parentId)) return null;
  return { driveId: found.groups.drive as string, itemId: found.groups.item ?? null, parentId };
}

export function parseNotepadMeetingLink(url: string, domain: string): number | null {
  const found = match(url, domain, /^(?:\/m)?\/apps\/ai-notepad\/meetings\/(?<meeting>\d+)\/?$/);
  return wholeNumber(found?.groups.meeting);
}

const RECORDING_PATH_PATTERN = /^\/apps\/recorder\/recordings\/(?<recording>\d+)\/?$/;

/**
 * Returns the ID of the recording to which a URL leads. Null if the URL has the parameter `open`, because it then leads
 * to a tool that only the website has.
 */
export function recordingIdFromUrl(url: string, domain: string): number | null {
  const found = match(url, domain, RECORDING_PATH_PATTERN);
  return found && !found.address.searchParams.has('open') ? wholeNumber(found.groups.recording) : null;
}
