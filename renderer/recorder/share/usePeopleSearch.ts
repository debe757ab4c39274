/*
 * Holds the text, results and progress of a people search field. `search` runs on each change of
 * the text and starts a short timer, after which `run` asks the server. The `latest` counter links
 * the two: an answer counts only if its turn is still the newest.
 */
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { log } from '../../foundation/log/log';
import type { RootState } from '../../foundation/store/store';
import { chatService } from '../../server/chatService/chatService';
import { sessionTokenOf } from '../recorderChecks';

const SEARCH_DELAY_MS = 250;

export interface FoundPerson {
  id: string;
  name: string;
  email?: string;
}

/** Finds colleagues by name or e-mail address. Only the latest search counts, however slow an older one was. */
export function usePeopleSearch(excludedIds: readonly string[]) {
  const { getState } = useStore<RootState>();
  const [text, setText] = useState('');
  /** Null when nobody could be asked. */
  const [found, setFound] = useState<FoundPerson[] | null>([]);
  const [isSearching, setSearching] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useRef(0);
  useEffect(
    () => () => {
      // Clearing the timer can't stop a request that is already running, so its turn is made
      // outdated too.
      latest.current += 1;
      clearTimeout(timer.current);
    },
    [],
  );

  const run = async (query: string, turn: number) => {
    let people: FoundPerson[] | null = null;
    try {
      const answer = await chatService.searchUsers(sessionTokenOf(getState), query);
      const results = answer && (answer.results ?? []);
      people =
        results?.flatMap(({ id, name, email }) =>
          id == null ? [] : [{ id: String(id), name: name ?? email ?? '', email: email ?? undefined }],
        ) ?? null;
    } catch (failure) {
      log.error('[RecorderShare/search]', failure);
    }
    // If "an" was turn 1 and "ann" is turn 2, a late answer for "an" stops here.
    if (turn !== latest.current) return;
    setFound(people);
    setSearching(false);
  };
  const search = (typed: string) => {
    setText(typed);
    clearTimeout(timer.current);
    // Also raised for an empty text, so that a late answer can't refill a cleared field.
    latest.current += 1;
    const [turn, query] = [latest.current, typed.trim()];
    setSearching(query !== '');
    if (query) timer.current = setTimeout(() => void run(query, turn), SEARCH_DELAY_MS);
    else setFound([]);
  };
  return { text, isSearching, found: found?.filter(({ id }) => !excludedIds.includes(id)), search };
}
