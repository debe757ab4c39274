import { DateTime } from '../../foundation/dates/DateTime';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { STARRED, STRUCK, UNDERSCORED } from '../../foundation/messageText/emphasis';
import { ADDRESS } from '../../foundation/messageText/linkPattern';
import { firstPlainLine } from '../../foundation/messageText/markdownToPlainText';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { escapeNoteHtml } from './noteActions';

export interface MessageNoteSource {
  /** Plain text of the message. Mentioned people appear with their names. */
  text: string;
  authorName: string;
  /** Milliseconds since the epoch. */
  sentAt?: number | null;
  link?: string | null;
  /** Name of the attached file. Contains all names if there are several files. */
  attachmentName?: string;
  /** Undefined in a direct chat. */
  roomName?: string;
}

interface NoteContent {
  title: string;
  text: string;
  html: string;
}

const TITLE_CHARS = 80;
/** A long title is cut at a space if more than this many characters remain, or else within a word. */
const LEAST_CUT = 40;

function whenSent(sentAt: number | null | undefined): string {
  if (!sentAt || !Number.isFinite(sentAt) || sentAt < 0) return '';
  const moment = new DateTime(sentAt);
  return `${formatInZone(sentAt, moment.timeZone, { dateStyle: 'medium' })} ${moment.showTime()}`;
}

function cutTitle(line: string): string {
  const characters = [...line];
  if (characters.length <= TITLE_CHARS) return line;
  const cut = characters.slice(0, TITLE_CHARS - 1);
  const lastSpace = cut.lastIndexOf(' ');
  return `${(lastSpace > LEAST_CUT ? cut.slice(0, lastSpace) : cut).join('').trimEnd()}…`;
}

function bylineOf(name: string, room: string, when: string): string {
  if (room) return translateFormat(`notepad_message_byline_room${when ? '' : '_only'}`, { name, room, when });
  return when ? translateFormat('notepad_message_byline', { name, when }) : name;
}

const paragraph = (html: string) => `<p>${html}</p>`;

const linkTo = (address: string, html: string) => `<a href="${escapeNoteHtml(address)}">${html}</a>`;

/** Matches formatted text and web addresses. The underscores of an address don't mean italics. */
const FORMATTED = new RegExp(
  String.raw`\x60+(?<code>[^\x60]+)\x60+|\[(?<label>[^\][]+)\]\((?<href>https?://[^\s()]+)\)|(?<url>https?://${ADDRESS})|${STARRED}|${UNDERSCORED}|${STRUCK}`,
  'g',
);

/**
 * Converts the Markdown in a line to HTML. Code becomes plain text, because notes have no format for it in a line.
 * `isLabel` is true for the text of a link. An address in it doesn't become another link.
 */
function lineHtml(line: string, isLabel = false): string {
  let html = '';
  let end = 0;
  for (const { 0: whole, index, groups = {} } of line.matchAll(FORMATTED)) {
    const { code, label = '', href, url, stars, starred, lines, underscored, struck } = groups;
    const marked = starred ?? underscored ?? struck;
    const tag = struck ? 's' : (stars ?? lines ?? '').length > 1 ? 'strong' : 'em';
    html += escapeNoteHtml(line.slice(end, index));
    if (href) html += linkTo(href, lineHtml(label, true));
    else if (url && !isLabel) html += linkTo(url, escapeNoteHtml(url));
    else html += marked ? `<${tag}>${lineHtml(marked, isLabel)}</${tag}>` : escapeNoteHtml(code ?? url);
    end = index + whole.length;
  }
  return html + escapeNoteHtml(line.slice(end));
}

/** Quotes a message line by line. The lines of a code block aren't formatted, because "__init__" would become "init". */
function quoteText(text: string): string {
  let isCode = false;
  const quote = (line: string) => {
    if (/^\s*```[^`]*$/.test(line)) isCode = !isCode;
    const html = isCode ? escapeNoteHtml(line) : lineHtml(line);
    return `<blockquote>${line.trim() ? html : '<br>'}</blockquote>`;
  };
  return text
    .split(/\r\n?|\n/)
    .map(quote)
    .join('');
}

export function messageToNoteContent(source: MessageNoteSource, when = whenSent(source.sentAt)): NoteContent {
  const text = source.text.trim();
  const attachment = source.attachmentName?.trim() ?? '';
  const author = source.authorName.trim() || translator.__('notepad_message_someone');
  const address = source.link?.trim() ?? '';
  const link = /^https?:\/\//i.test(address) ? address : '';
  const byline = bylineOf(author, source.roomName?.trim() ?? '', when);
  const attachmentLine = attachment && translateFormat('create_task_attachment_line', { name: attachment });
  const linkLabel = translator.__('notepad_message_link');
  const firstLine = firstPlainLine(text);
  return {
    title: firstLine
      ? cutTitle(firstLine)
      : attachment || translateFormat('notepad_message_note_title', { name: author }),
    text: [byline, text, attachmentLine, link && `${linkLabel}: ${link}`].filter(Boolean).join('\n'),
    html: [
      paragraph(`<strong>${escapeNoteHtml(byline)}</strong>`),
      text && quoteText(text),
      attachmentLine && paragraph(escapeNoteHtml(attachmentLine)),
      link && paragraph(linkTo(link, escapeNoteHtml(linkLabel))),
    ].join(''),
  };
}
