import { type ReactElement, useMemo } from 'react';
import Markdown, { type Options } from 'react-markdown';
import { mentionTagsToText } from '../../../foundation/messageText/mentionMarkup';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { MentionOptions } from '../../text/mentionPattern';
import type { BodyContext } from '../BodyContext';
import { channelLabelsFromText, channelMarkupToLinks } from '../mentions/channelMarkup';
import { mentionTokensToLinks } from '../mentions/mentionTokens';
import { MessageMarkdownContext } from './MessageMarkdownContext';
import { excerptMarkdownOptions, messageMarkdownOptions } from './messageMarkdown';
import styles from './prose.module.css';
import { tidyMarkdown } from './tidyMarkdown';

type MarkdownDocumentProps = { text: string } & (
  | { excerpt?: undefined; context: BodyContext }
  /** Set when the text is shown outside its conversation, for example in the list of pinned messages. */
  | { excerpt: MentionOptions & { inline?: boolean } }
);

const CODE = /(`{3}[\s\S]*?(?:`{3}|$)|`[^`\n]+`)/;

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
        {drawMarkdown(
          prepare(tidyMarkdown(text), message),
          messageMarkdownOptions(withDetection),
          String(withDetection),
        )}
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
      <Markdown {...excerptMarkdownOptions(props.excerpt)}>{tidyMarkdown(props.text)}</Markdown>
    </Box>
  );
}
