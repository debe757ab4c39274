import { type ReactElement, useMemo } from 'react';
import Markdown, { type Options } from 'react-markdown';
import { AFTER_SIGN } from '../../../foundation/messageText/emphasis';
import { mentionTagsToText } from '../../../foundation/messageText/mentionMarkup';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { MentionOptions } from '../../text/mentionPattern';
import type { BodyContext } from '../BodyContext';
import { channelLabelsFromText, channelMarkupToLinks } from '../mentions/channelMarkup';
import { mentionTokensToLinks } from '../mentions/mentionTokens';
import { MessageMarkdownContext } from './MessageMarkdownContext';
import { excerptMarkdownOptions, messageMarkdownOptions } from './messageMarkdown';
import styles from './prose.module.css';

type MarkdownDocumentProps = { text: string } & (
  | { excerpt?: undefined; context: BodyContext }
  /** Set when the text is shown outside its conversation, for example in the list of pinned messages. */
  | { excerpt: MentionOptions & { inline?: boolean } }
);

const CODE = /(`{3}[\s\S]*?(?:`{3}|$)|`[^`\n]+`)/;

/**
 * Moves the three backticks at the end of code to a line of their own. Otherwise, Markdown would show the rest of the
 * message as code too.
 */
const closeCode = (text: string): string =>
  text.replace(/^`{3}[^`\n]*\n[\s\S]*?`{3}(?!\S)/gm, (code) => code.replace(/\n?`{3}$/, '\n```\n'));

const FENCED_CODE = /(^`{3}[\s\S]*?(?:^`{3}|$(?![\s\S])))/m;

/**
 * Ends a quote below its last line that begins with ">". Otherwise, Markdown would show the user's reply in the next line
 * as part of the quote.
 */
const endQuotes = (text: string): string => text.replace(/^ {0,3}>.*\n(?=[^\s>])/gm, '$&\n');

/** Matches the beginning of lines such as "- >100 orders" and "> 8. - 10. May". */
const NUMBERS = new RegExp(String.raw`^[ \t]*(?:(?:[->*+]|\d+[.)]) +)?(?:(?=>${AFTER_SIGN})|\d+(?=[.)] +- ))`, 'gm');

/** Keeps Markdown from showing ">100" as a quote, and "8. - 10. May" as a list in a list. */
const escapeNumbers = (text: string): string => text.replace(NUMBERS, '$&\\');

const ITEM = /^[ \t]*(?:[-*+]|\d+[.)])[ \t]/;
/** Matches "For Ben:", "**For Ben:**" and "**Ben**". */
const HEADING = /[:：*]\s*$/;

/**
 * Ends a list above the text that follows it, for example "Thanks!" or "For Ben:". Otherwise, Markdown would show this
 * text as part of the last item. Text between two items still belongs to the first one.
 */
function endLists(text: string): string {
  const lines = text.split('\n');
  let above: 'text' | 'items' | 'items with text' = 'text';
  const withEnds = lines.map((line, at) => {
    if (!line.trim()) above = 'text';
    else if (ITEM.test(line)) above = above === 'text' ? 'items' : above;
    else if (above === 'items' && /^\S/.test(line)) {
      const next = lines.slice(at + 1).find((other) => !other.trim() || ITEM.test(other));
      const isBelowList = !next?.trim() || HEADING.test(line);
      above = isBelowList ? 'text' : 'items with text';
      // Directly below a paragraph, "2. Tea" wouldn't begin a list.
      if (isBelowList) return ITEM.test(lines[at + 1] ?? '') ? `\n${line}\n` : `\n${line}`;
    }
    return line;
  });
  return withEnds.join('\n');
}

/** Prepares the text of a message for Markdown, which is stricter than users are. Code is left as it is. */
const tidy = (text: string): string =>
  closeCode(text)
    .split(FENCED_CODE)
    .map((part, place) => (place % 2 === 1 ? part : endLists(endQuotes(escapeNumbers(part)))))
    .join('');

/** Converts mentions of people and channels to markdown links. Mentions inside code become plain text. */
const prepare = (text: string, { mentionTagsObj, mentionChannels }: BodyContext): string =>
  text
    .split(CODE)
    .map((part, place) =>
      place % 2 === 1
        ? mentionTagsToText(part, mentionTagsObj, undefined, mentionChannels)
        : mentionTokensToLinks(channelMarkupToLinks(part), mentionTagsObj),
    )
    .join('');

const MOST_KEPT = 300;

/** Cache of rendered texts, least recently used first. Parsing markdown is the slowest part of opening a chat. */
const drawnTexts = new Map<string, ReactElement>();
atSessionEnd(() => drawnTexts.clear());

function drawMarkdown(text: string, look: Options, lookName: string): ReactElement {
  const key = `${lookName}${text}`;
  const known = drawnTexts.get(key);
  drawnTexts.delete(key);
  const drawn = known ?? Markdown({ ...look, children: text });
  drawnTexts.set(key, drawn);
  if (drawnTexts.size > MOST_KEPT) drawnTexts.delete(drawnTexts.keys().next().value as string);
  return drawn;
}

function MessageDocument({ text, context: message }: { text: string; context: BodyContext }) {
  const { mentionTagsObj, mentionNamer, domain, currentUser, openUrl, mentionChannels, detected } = message;
  const context = useMemo(
    () => ({
      mentionTags: mentionTagsObj ?? {},
      mentionNamer: mentionNamer ?? null,
      domain,
      currentUser: currentUser ?? null,
      openUrl,
      mentionChannels,
      channelLabels: channelLabelsFromText(text),
      detected: detected ?? null,
    }),
    [text, mentionTagsObj, mentionNamer, domain, currentUser, openUrl, mentionChannels, detected],
  );
  const withDetection = Boolean(detected);
  return (
    <MessageMarkdownContext value={context}>
      <div dir="auto" className={styles.prose}>
        {drawMarkdown(prepare(tidy(text), message), messageMarkdownOptions(withDetection), String(withDetection))}
      </div>
    </MessageMarkdownContext>
  );
}

/**
 * Draws a text with the markdown library. Use it only through `markdownLibrary`, so that the large library is loaded
 * after the app has started.
 */
export function MarkdownDocument(props: MarkdownDocumentProps) {
  if (!props.excerpt) return <MessageDocument text={props.text} context={props.context} />;
  const Box = props.excerpt.inline ? 'span' : 'div';
  return (
    <Box dir="auto" className={props.excerpt.inline ? undefined : `md-prose text-wrap text-break ${styles.prose}`}>
      <Markdown {...excerptMarkdownOptions(props.excerpt)}>{tidy(props.text)}</Markdown>
    </Box>
  );
}
