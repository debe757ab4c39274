import { type ReactElement, useMemo } from 'react';
import Markdown from 'react-markdown';
import { mentionTagsToText } from '../../../foundation/messageText/mentionMarkup';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { BodyContext } from '../BodyContext';
import { channelLabelsFromText, channelMarkupToLinks } from '../mentions/channelMarkup';
import { mentionTokensToLinks } from '../mentions/mentionTokens';
import type { MarkdownBodyProps } from './MarkdownBody';
import { MessageMarkdownContext } from './MessageMarkdownContext';
import { messageMarkdownComponents, messageMarkdownPlugins, messageUrlTransform } from './messageMarkdown';
import styles from './prose.module.css';

const CODE = /(`{3}[\s\S]*?(?:`{3}|$)|`[^`\n]+`)/;

/** Gives people and channels the form of links, but in code, where there are none. */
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

/**
 * What was drawn for a text, the oldest first. Reading markdown takes longer than all else that an opening chat does, and
 * chats are opened again and again.
 */
const drawnTexts = new Map<string, ReactElement>();
atSessionEnd(() => drawnTexts.clear());

function drawMarkdown(text: string, withDetection: boolean): ReactElement {
  const key = `${withDetection}${text}`;
  const known = drawnTexts.get(key);
  drawnTexts.delete(key);
  const drawn =
    known ??
    Markdown({
      children: text,
      remarkPlugins: messageMarkdownPlugins(withDetection),
      components: messageMarkdownComponents,
      urlTransform: messageUrlTransform,
    });
  drawnTexts.set(key, drawn);
  if (drawnTexts.size > MOST_KEPT) drawnTexts.delete(drawnTexts.keys().next().value as string);
  return drawn;
}

export function MarkdownDocument({ text, ...props }: MarkdownBodyProps) {
  const { mentionTagsObj, mentionNamer, domain, currentUser, openUrl, mentionChannels, detected } = props;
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
  return (
    <MessageMarkdownContext value={context}>
      <div dir="auto" className={styles.prose}>
        {drawMarkdown(prepare(text, props), Boolean(detected))}
      </div>
    </MessageMarkdownContext>
  );
}
