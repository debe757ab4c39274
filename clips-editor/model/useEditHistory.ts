import { useMemo, useState } from 'react';
import { type EditHistory, pushHistory, redoHistory, undoHistory } from './editHistory';

type Change<Document> = (present: Document) => Document;

export interface EditSteps<Document> {
  /** One step to undo; nothing when the very same document comes back. */
  change: (change: Change<Document>) => void;
  /** Begins a run of live changes that is undone as one. */
  snapshot: () => void;
  /** A drag or a slider run goes on. */
  changeLive: (change: Change<Document>) => void;
  /** Ends a run that came to nothing: all is as before it, also what can be redone. */
  dropStep: () => void;
  /** Changes the document as if it had always been so. */
  changeAll: (change: Change<Document>) => void;
  undo: () => void;
  redo: () => void;
  restart: (document: Document) => void;
}

interface History<Document> extends EditHistory<Document> {
  /** How all was before the run of live changes that is under way. */
  beforeRun?: EditHistory<Document>;
}

/** A document with all that was done to it. The steps stay the same functions, and always build on the latest document. */
export function useEditHistory<Document>(first: Document): [EditHistory<Document>, EditSteps<Document>] {
  const [history, setHistory] = useState<History<Document>>(() => ({ past: [], present: first, future: [] }));
  const steps = useMemo<EditSteps<Document>>(
    () => ({
      change: (change) =>
        setHistory((now) => {
          const next = change(now.present);
          return next === now.present ? now : pushHistory(now, next);
        }),
      snapshot: () => setHistory(({ beforeRun: _, ...now }) => ({ ...pushHistory(now, now.present), beforeRun: now })),
      changeLive: (change) => setHistory((now) => ({ ...now, present: change(now.present) })),
      dropStep: () => setHistory((now) => now.beforeRun ?? now),
      changeAll: (change) =>
        setHistory(({ past, present, future }) => ({ past: past.map(change), present: change(present), future })),
      undo: () => setHistory((now) => undoHistory(now) ?? now),
      redo: () => setHistory((now) => redoHistory(now) ?? now),
      restart: (document) => setHistory({ past: [], present: document, future: [] }),
    }),
    [],
  );
  return [history, steps];
}
