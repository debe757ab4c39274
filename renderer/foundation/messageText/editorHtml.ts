import {
  channelMentionLabel,
  MARKUP_NAME,
  makeChannelMention,
  markupName,
  positiveIdOrNull,
  resolveChannelMention,
} from './channelMentions';
import { desanitize } from './htmlEntities';
import { type MentionTags, PERSON_WORD, splitMentionTags, tagOf } from './mentionMarkup';

/** The name of the HTML element for a mention in the composer. */
const PILL = 'kv-mention';

type PillKind = 'mention' | 'group' | 'channel';

interface Pill {
  key: string | number;
  id: string | number;
  name: string;
  kind?: PillKind;
  self?: boolean;
  /** The text that is shown instead of `name`, for example for a private channel. */
  shown?: string;
}

export function escapeHtmlText(value: unknown): string {
  return String(value ?? '')
    .replace(/&/g, '&amp;')
    .replace(/</g, '&lt;')
    .replace(/>/g, '&gt;')
    .replace(/"/g, '&quot;');
}

export function mentionPillHtml({ key, id, name, kind = 'mention', self = false, shown }: Pill): string {
  const label = shown ?? (kind === 'channel' ? `#${name}` : name);
  const attributes = {
    'data-key': key,
    'data-id': id,
    'data-value': name,
    'data-label': label,
    ...(kind !== 'mention' && { 'data-kind': kind }),
    class: `mention mention-label${self ? ' self-label' : ''} m-0`,
  };
  const written = Object.entries(attributes).map(([attribute, value]) => ` ${attribute}="${escapeHtmlText(value)}"`);
  return `<${PILL}${written.join('')}>${escapeHtmlText(label)}</${PILL}>`;
}

const plainHtml = (text: string) => escapeHtmlText(text).replace(/\r?\n/g, '<br>');

/**
 * Converts a text to HTML. The parts that match `pattern` become mention elements, or stay plain text if `toPill`
 * returns null.
 */
function toHtml(text: string, pattern: RegExp, toPill: (match: RegExpMatchArray) => string | null): string {
  let html = '';
  let end = 0;
  for (const match of text.matchAll(pattern)) {
    const pill = toPill(match);
    if (pill === null) continue;
    html += plainHtml(text.slice(end, match.index)) + pill;
    end = match.index + match[0].length;
  }
  return html + plainHtml(text.slice(end));
}

const MARKUP = String.raw`([@#])${MARKUP_NAME}\((mention|group|channel):(\d+)\)`;
const markupPattern = new RegExp(MARKUP, 'g');
const markupOrWordPattern = new RegExp(`${MARKUP}|@(${PERSON_WORD})`, 'g');

function channelPill(name: string, digits: string): string | null {
  const id = positiveIdOrNull(digits);
  if (!id) return null;
  const channel = resolveChannelMention(id, name);
  return mentionPillHtml({
    key: `channel:${id}`,
    id,
    name: channel.kind === 'channel' ? channel.name : name,
    kind: 'channel',
    shown: channel.kind === 'private' ? channelMentionLabel(channel) : undefined,
  });
}

/** Returns the HTML of a mention. Null for a text that only looks like markup, such as a person after "#". */
function markupPill([, sign, name = '', kind, id = '']: RegExpMatchArray, ownId?: string): string | null {
  if ((sign === '#') !== (kind === 'channel')) return null;
  if (kind === 'channel') return channelPill(name, id);
  return kind === 'group'
    ? mentionPillHtml({ key: `group:${id}`, id, name, kind })
    : mentionPillHtml({ key: id, id, name, self: id === ownId });
}

export const markupToEditorHtml = (markup: unknown): string =>
  typeof markup === 'string' ? toHtml(markup, markupPattern, (match) => markupPill(match)) : '';

/**
 * Converts a message to HTML for the editor. If the message ends with a mention of a person or group, adds a space,
 * because the caret couldn't be placed after the mention otherwise.
 */
export function mentionMarkupToEditorHtml<Body extends string | null | undefined>(
  body: Body,
  tags?: MentionTags | null,
  ownHandle?: string | number | null,
): Body | string {
  if (!body) return body;
  const own = ownHandle == null ? undefined : String(ownHandle);
  const isLast = ({ 0: found, index = 0 }: RegExpMatchArray) => index + found.length === body.length;
  return toHtml(body, markupOrWordPattern, (match) => {
    const word = match[5];
    if (word === undefined) {
      const pill = markupPill(match, own);
      return pill && match[3] !== 'channel' && isLast(match) ? `${pill}&nbsp;` : pill;
    }
    const tag = tagOf(tags, word);
    if (!tag) return null;
    const name = desanitize(tag.mentionName || tag.mentionUserName || word);
    const pill = mentionPillHtml({ key: word, id: tag.id ?? '', name, self: word === own });
    return isLast(match) ? `${pill}&nbsp;` : pill;
  });
}

interface StoredText {
  message: string;
  mentionTags?: MentionTags | null;
  bodyWithGroups?: string | null;
}

/** Returns the HTML for the editor when a message is edited or sent again. */
export function messageToEditorHtml(
  { message, mentionTags, bodyWithGroups }: StoredText,
  ownHandle?: string | number | null,
): string {
  // `bodyWithGroups` may still contain the text from before an edit. It is then ignored.
  const isCurrent = bodyWithGroups && splitMentionTags(bodyWithGroups).body === message;
  return mentionMarkupToEditorHtml(desanitize(isCurrent ? bodyWithGroups : message), mentionTags, ownHandle);
}

interface EditorContent {
  /** The text as it is sent, with markup for mentions. */
  body: string;
  mentionUserIds: number[];
  text: string;
}

function readPill(pill: Element, content: EditorContent): void {
  const id = positiveIdOrNull(pill.getAttribute('data-id'));
  const value = pill.getAttribute('data-value') || pill.textContent || '';
  const name = markupName(value);
  const kind = pill.getAttribute('data-kind');
  if (!id || !name) {
    content.body += pill.textContent;
    content.text += pill.textContent;
  } else if (kind === 'channel') {
    content.body += makeChannelMention(id, value);
    content.text += pill.getAttribute('data-label') || `#${value}`;
  } else {
    content.body += `@[${name}](${kind === 'group' ? 'group' : 'mention'}:${id})`;
    content.text += `@${value}`;
    if (kind !== 'group' && !content.mentionUserIds.includes(id)) content.mentionUserIds.push(id);
  }
}

function breakLine(content: EditorContent): void {
  content.body += '\n';
  content.text += '\n';
}

function readNodes(parent: Node, content: EditorContent): void {
  for (const node of parent.childNodes) {
    const name = node.nodeName.toLowerCase();
    if (node.nodeType === Node.TEXT_NODE) {
      const text = (node.nodeValue ?? '').replace(/\u00a0/g, ' ');
      content.body += text;
      content.text += text;
    } else if (name === 'br') breakLine(content);
    else if (name === PILL) readPill(node as Element, content);
    else {
      const isBlock = name === 'div' || name === 'p';
      if (isBlock && content.body && !content.body.endsWith('\n')) breakLine(content);
      readNodes(node, content);
    }
  }
}

/** DOMParser neither runs scripts nor loads images. */
function readEditorHtml(html: string | null | undefined): EditorContent {
  const content: EditorContent = { body: '', mentionUserIds: [], text: '' };
  if (html && typeof DOMParser !== 'undefined') {
    readNodes(new DOMParser().parseFromString(html, 'text/html').body, content);
  }
  return content;
}

/** Reads the text that the user has written. */
export function editorHtmlToMarkup(html: string | null | undefined): EditorContent {
  const content = readEditorHtml(html);
  return { ...content, body: content.body.trim(), text: content.text.trim() };
}

/** Reads an unfinished text with the spaces at its end, because the user will continue there. */
export const editorHtmlToDraft = (html: string | null | undefined): string => readEditorHtml(html).body;
