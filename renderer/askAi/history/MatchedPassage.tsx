/*
 * Shows below a conversation in the search results which passage matches the search. A found
 * passage is labelled as an answer or a question, and each match in it is marked. Without one, the
 * status decides between a spinner, an error text and an empty line.
 */
import { Fragment } from 'react';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { findMatches } from '../answer/markdown/findMatches';
import type { AskAiThread } from '../records/askAiRecords';
import styles from './AskAiHistory.module.css';

function MarkedText({ text, query }: { text: string; query: string }) {
  const matches = findMatches(text, query);
  // The end of the match before the given place, or 0 for the first. In "The TENT (big) and the
  // tent", the matches for "tent" are 4–8 and 23–27, so the unmarked pieces are 0–4 and 8–23.
  // After the last match, or without matches, the rest of the text follows. This needs matches in
  // ascending order without overlaps.
  const endBefore = (place: number) => matches[place - 1]?.end ?? 0;
  return (
    <>
      {matches.map(({ start, end }, place) => (
        <Fragment key={start}>
          {text.slice(endBefore(place), start)}
          <mark className={styles.hit}>{text.slice(start, end)}</mark>
        </Fragment>
      ))}
      {text.slice(endBefore(matches.length))}
    </>
  );
}

export function MatchedPassage({ thread: { match, matchStatus }, query }: { thread: AskAiThread; query: string }) {
  if (match) {
    const isAnswer = match.message.role === 'assistant';
    return (
      <span className={styles.passage}>
        <strong>{translator.__(isAnswer ? 'ask_ai_search_answer' : 'ask_ai_search_question')}</strong>{' '}
        <bdi>
          <MarkedText text={match.snippet} query={query} />
        </bdi>
      </span>
    );
  }
  if (matchStatus === 'loading') {
    return (
      <span className={styles.passage}>
        <Spinner size={12} /> {translator.__('ask_ai_search_passage_loading')}
      </span>
    );
  }
  // The span stays empty when the status is not an error, since React draws nothing for false.
  return (
    <span className={styles.passage}>{matchStatus === 'error' && translator.__('ask_ai_search_passage_failed')}</span>
  );
}
