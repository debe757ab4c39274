import { type ReactNode, useContext } from 'react';
import { cutLine } from '../../../../common/cutText';
import { renderChannelMentions } from '../../../foundation/messageText/channelMentions';
import { desanitize } from '../../../foundation/messageText/htmlEntities';
import { findMatches, hasMarkdownSyntax, messagePatternsOf } from '../../../foundation/messageText/messageClassifier';
import type { KnownChannel } from '../../../server/chatAdapters/records';
import { isTooMuchMarkdown } from '../../text/isTooMuchMarkdown';
import { labelOfToken, type MentionOptions, mentionPattern } from '../../text/mentionPattern';
import { readSimpleMarkdown, type SimpleBlock } from '../../text/readSimpleMarkdown';
import type { Span } from '../../text/readSpans';
import { replaceText, splitLongText } from '../content';
import { NameLabel } from '../mentions/MentionLabel';
import { textBlock } from '../plainBody';
import { drawSimpleMarkdown, drawSpans, type SpanDrawing } from './drawSimpleMarkdown';
import { Lazy } from './LazyComponent';
import { ExcerptLink } from './MarkdownLink';
import { MentionNamerContext } from './MentionNamerContext';
import { MessageLinkContext, type MessageLinks } from './MessageLinkContext';
import { markdownLibrary } from './markdownLibrary';

export interface MarkdownMessageBodyProps extends MessageLinks, MentionOptions {
  text: string;
  /** For a preview: draws the text on one line and without links. */
  inline?: boolean;
  mentionChannels?: readonly KnownChannel[] | null;
}

export function drawMentions(text: string, options: MentionOptions): ReactNode {
  const pattern = mentionPattern(options);
  const drawn = pattern
    ? replaceText(text, pattern, (token, place) => {
        const label = labelOfToken(token, options);
        return label ? <NameLabel key={place} {...label} /> : token;
      })
    : text;
  return splitLongText(drawn);
}

const drawingFor = (options: MentionOptions): SpanDrawing => ({
  text: (text) => drawMentions(text, options),
  code: (text) => text,
  link: (text, href) => <ExcerptLink href={href}>{text}</ExcerptLink>,
});

/**
 * Parses simple markdown. Null when the text needs the markdown library, for example because it contains a plain URL.
 */
function readBlocks(text: string): SimpleBlock[] | null {
  // Without the underscores, an address in italics is found too, for example "_x@a.example_".
  const { urlRegexMatched, emailRegexMatched } = findMatches(text.replaceAll('_', ' '), messagePatternsOf(''));
  if (urlRegexMatched || emailRegexMatched) return null;
  return hasMarkdownSyntax(text) ? readSimpleMarkdown(text) : [{ kind: 'text', spans: [{ mark: null, text }] }];
}

/** Returns a text as one line. Null when it contains links or blocks such as lists. */
function readLine(text: string): Span[] | null {
  const paragraphs = readBlocks(text)?.map((block) => (block.kind === 'text' ? block.spans : null));
  const spans = paragraphs?.flatMap((paragraph) => [...(paragraph ?? []), { mark: null, text: ' ' }]);
  if (!spans || paragraphs?.includes(null) || spans.some(({ mark }) => mark === 'a')) return null;
  return spans.map((span) => ({ ...span, text: span.text.replace(/(?<!\s)\s*\n\s*/g, ' ') }));
}

function drawLine(props: MarkdownMessageBodyProps): ReactNode {
  if (isTooMuchMarkdown(props.text)) return cutLine(props.text);
  // The non-breaking space keeps the numbers of a list, which may be dates. On one line, the list would lose them.
  const text = props.text.replace(/^([ \t>]*\d+[.)])\s/gm, '$1\u00a0');
  const spans = readLine(text);
  if (!spans) return <Lazy of={markdownLibrary} props={{ text, excerpt: props }} until={props.text} />;
  return <span dir="auto">{drawSpans(spans, drawingFor(props))}</span>;
}

function drawBlocks(props: MarkdownMessageBodyProps): ReactNode {
  if (isTooMuchMarkdown(props.text)) return textBlock(drawMentions(props.text, props));
  const blocks = readBlocks(props.text);
  if (!blocks)
    return (
      <Lazy
        of={markdownLibrary}
        props={{ text: props.text, excerpt: props }}
        until={textBlock(drawMentions(props.text, props))}
      />
    );
  return <div className="md-prose text-wrap text-break">{drawSimpleMarkdown(blocks, drawingFor(props))}</div>;
}

/** The formatted text of a message outside its conversation, for example in the list of pinned messages. */
export function MarkdownMessageBody(props: MarkdownMessageBodyProps) {
  const { mentionChannels, domain, onOpenLink, inline = false } = props;
  const namer = useContext(MentionNamerContext);
  const text = renderChannelMentions(desanitize(props.text), mentionChannels);
  const drawn = { ...props, text, mentionNamer: props.mentionNamer ?? namer };
  return (
    <MessageLinkContext value={{ domain, onOpenLink }}>
      {inline ? drawLine(drawn) : drawBlocks(drawn)}
    </MessageLinkContext>
  );
}
