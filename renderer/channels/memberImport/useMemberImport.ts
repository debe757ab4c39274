/*
 * Holds the state of a member import: the rooms that can be copied from, the request in progress,
 * and the preview or error of the last one. On mount it loads the rooms if copying is offered and
 * reads the initial text if that isn't blank. Later requests go through `read`. A shared counter
 * decides which answer may still change the state.
 */
import { useEffect, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import type { MemberImportPreview } from '../../server/chatAdapters/records';
import { type ImportRequest, type ImportSources, loadImportSources, readMemberListAsync } from './memberImportRequests';

interface MemberImportOptions {
  roomId: number | null;
  initialText: string;
  hasCopy: boolean;
}

/**
 * Looks up lists of people and loads the rooms whose members can be copied. If there are several requests, only the
 * newest one counts.
 */
export function useMemberImport({ roomId, initialText, hasCopy }: MemberImportOptions) {
  const dispatch = useDispatch<AppDispatch>();
  /** Undefined while loading, null after an error. */
  const [sources, setSources] = useState<ImportSources | null>();
  const [reading, setReading] = useState<'list' | 'room' | null>(null);
  const [review, setReview] = useState<MemberImportPreview | null>(null);
  const [error, setError] = useState<string | null>(null);
  const newest = useRef(0);

  const read = async (request: Omit<ImportRequest, 'roomId'>) => {
    // Each request takes the next number. If request 1 answers after request 2 has started, 1 no
    // longer equals 2, and its answer is dropped without ending the loading state of request 2.
    const asked = ++newest.current;
    setReading(request.fromRoomId === undefined ? 'list' : 'room');
    setError(null);
    const result = await dispatch(readMemberListAsync({ ...request, roomId }));
    if (asked !== newest.current) return;
    setReading(null);
    setReview(result.review);
    setError(result.error);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: only the initial values count
  useEffect(() => {
    let isHere = true;
    if (hasCopy) {
      void dispatch(loadImportSources(roomId)).then((result) => {
        if (isHere) setSources(result);
      });
    }
    if (initialText.trim()) void read({ content: initialText.trim() });
    return () => {
      isHere = false;
      // Raising the counter on unmount makes the answer of a pending `read` outdated, just as a
      // newer request would.
      newest.current += 1;
    };
  }, []);

  return {
    sources,
    reading,
    review,
    error,
    read,
    dropReview: () => setReview(null),
  };
}

export type MemberImportReading = ReturnType<typeof useMemberImport>;
