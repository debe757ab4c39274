/*
 * Draws a message's text in one of three ways, trying the cheap ones first. Text with too much
 * markdown is shown without formatting but with its links. Text that readSimpleMarkdown can parse
 * is drawn directly from its blocks, and the rest goes to the markdown library. The first two ways
 * share drawingFor, so they treat links, mentions and code alike.
 */
import type { ReactNode } from 'react';
import { mentionTagsToText } from '../../../foundation/messageText/mentionMarkup';
import { findMatches, messagePatternsOf } from '../../../foundation/messageText/messageClassifier';
import { isTooMuchMarkdown } from '../../text/isTooMuchMarkdown';
import { readSimpleMarkdown } from '../../text/readSimpleMarkdown';
import type { BodyContext } from '../BodyContext';
import { MessageLink } from '../MessageLink';
import { drawText, textBlock, withAllLinks } from '../plainBody';
import { drawSimpleMarkdown, drawSpans, type SpanDrawing } from './drawSimpleMarkdown';
import { Lazy } from './LazyComponent';
import { markdownLibrary } from './markdownLibrary';

interface MarkdownBodyProps extends BodyContext {
  text: string;
}

function drawingFor(context: BodyContext): SpanDrawing {
  const { domain, openUrl, mentionTagsObj, mentionChannels } = context;
  return {
    // Searches each piece separately. In the whole text, the mark at the end of "_https://a.example/b_" would be taken
    // for a part of the link.
    text: (piece) => drawText(piece, withAllLinks(findMatches(piece, messagePatternsOf(domain))), context) as ReactNode,
    // Gives back a string, so a mention inside code becomes plain text and not a label.
    code: (piece) => mentionTagsToText(piece, mentionTagsObj, undefined, mentionChannels),
    link: (piece, href) => (
      <MessageLink href={href} domain={domain} openUrl={openUrl}>
        {piece}
      </MessageLink>
    ),
  };
}

/** The formatted text of a message in its conversation. */
export function MarkdownBody(props: MarkdownBodyProps) {
  const { text, ...context } = props;
  if (isTooMuchMarkdown(text)) return textBlock(drawingFor(context).text(text));
  const blocks = readSimpleMarkdown(text);
  // Null means the parser can't handle this text. Until the library is loaded, the text is shown
  // as typed.
  if (!blocks) return <Lazy of={markdownLibrary} props={{ text, context }} until={textBlock(text)} />;
  const [block] = blocks;
  // A single paragraph uses the same textBlock as unformatted text, so "Hi **Ann**" gets the same
  // frame as that text.
  const isOneText = blocks.length === 1 && block?.kind === 'text';
  return isOneText
    ? textBlock(drawSpans(block.spans, drawingFor(context)))
    : drawSimpleMarkdown(blocks, drawingFor(context));
}
