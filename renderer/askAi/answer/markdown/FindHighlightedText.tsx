/*
 * Marks each search match in text that is shown without being parsed as Markdown, and leaves the
 * text between the matches as it is.
 */
import { Fragment, type ReactNode } from 'react';
import { useFind } from './AskAiFindContext';
import { FindMark } from './FindMark';
import { findMatches } from './findMatches';

export function FindHighlightedText({ text }: { text: string }) {
  const { query, activeId, scope } = useFind();
  let done = 0;
  const parts: ReactNode[] = [];
  for (const { start, end } of findMatches(text, query)) {
    // The scope keeps matches at the same position in two components apart.
    const id = `${scope}:${start}`;
    parts.push(
      <Fragment key={start}>
        {text.slice(done, start)}
        <FindMark id={id} isActive={id === activeId}>
          {text.slice(start, end)}
        </FindMark>
      </Fragment>,
    );
    done = end;
  }
  return (
    <>
      {parts}
      {text.slice(done)}
    </>
  );
}
