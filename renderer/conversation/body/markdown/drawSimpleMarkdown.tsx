/*
 * Turns parsed markdown blocks into React elements. drawBlock chooses the element for a block and
 * passes its spans to drawSpans, which leaves the content of each span to the caller's
 * SpanDrawing. In this way one set of blocks can be drawn with different links and mentions. Code
 * blocks have no spans, so their text goes straight to the code function.
 */
import { createElement, Fragment, type ReactNode } from 'react';
import type { SimpleBlock } from '../../text/readSimpleMarkdown';
import type { Span } from '../../text/readSpans';
import prose from './prose.module.css';

export interface SpanDrawing {
  /** Renders a text that contains no formatting marks, but can contain links and mentions. */
  text: (text: string) => ReactNode;
  code: (text: string) => string;
  link: (text: string, href: string) => ReactNode;
}

export const drawSpans = (spans: readonly Span[], drawing: SpanDrawing): ReactNode[] =>
  spans.map(({ mark, text, href }, place) => {
    const key = String(place);
    if (mark === 'code') return <code key={key}>{drawing.code(text)}</code>;
    if (mark === 'a') return <Fragment key={key}>{drawing.link(text, href ?? '')}</Fragment>;
    // Here the mark is itself the name of the HTML element. Unmarked text gets a Fragment, which
    // can carry the key without adding an element.
    return createElement(mark ?? Fragment, { key }, drawing.text(text));
  });

function drawBlock(block: SimpleBlock, drawing: SpanDrawing): ReactNode {
  if (block.kind === 'code') {
    const code = <code className={block.language && `language-${block.language}`}>{drawing.code(block.text)}</code>;
    return <pre>{code}</pre>;
  }
  if (block.kind === 'list') {
    const items = block.items.map((spans, place) => createElement('li', { key: place }, ...drawSpans(spans, drawing)));
    // A null start means bullets. A number is kept, so a list that begins with "3. June" still
    // begins at 3.
    return block.start === null ? <ul>{items}</ul> : <ol start={block.start}>{items}</ol>;
  }
  const drawn = drawSpans(block.spans, drawing);
  if (block.kind === 'heading') return createElement(`h${block.level}`, {}, drawn);
  return block.kind === 'quote' ? (
    <blockquote>
      <p>{drawn}</p>
    </blockquote>
  ) : (
    <p>{drawn}</p>
  );
}

/** Renders simple markdown. The result is the same as with the markdown library, but faster. */
export const drawSimpleMarkdown = (blocks: readonly SimpleBlock[], drawing: SpanDrawing): ReactNode => (
  <div dir="auto" className={`${prose.prose} ${prose.typed}`}>
    {createElement(Fragment, {}, ...blocks.map((block) => drawBlock(block, drawing)))}
  </div>
);
