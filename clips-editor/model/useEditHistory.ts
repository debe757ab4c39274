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
  /** Forgets the last step without changing anything. */
  dropStep: () => void;
  undo: () => void;
  redo: () => void;
  restart: (document: Document) => void;
}

/** A document with all that was done to it. The steps stay the same functions, and always build on the latest document. */
export function useEditHistory<Document>(first: Document): [EditHistory<Document>, EditSteps<Document>] {
  const [history, setHistory] = useState<EditHistory<Document>>(() => ({ past: [], present: first, future: [] }));
  const steps = useMemo<EditSteps<Document>>(
    () => ({
      change: (change) =>
        setHistory((now) => {
          const next = change(now.present);
          return next === now.present ? now : pushHistory(now, next);
        }),
      snapshot: () => setHistory((now) => pushHistory(now, now.present)),
      changeLive: (change) => setHistory((now) => ({ ...now, present: change(now.present) })),
      dropStep: () => setHistory((now) => ({ ...now, past: now.past.slice(0, -1) })),
      undo: () => setHistory((now) => undoHistory(now) ?? now),
      redo: () => setHistory((now) => redoHistory(now) ?? now),
      restart: (document) => setHistory({ past: [], present: document, future: [] }),
    }),
    [],
  );
  return [history, steps];
}
