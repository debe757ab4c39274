import { useMemo, useState } from 'react';
import { type EditHistory, pushHistory, redoHistory, undoHistory } from './editHistory';

type Change<Document> = (present: Document) => Document;

export interface EditHistoryActions<Document> {
  /** Makes one undoable change. Does nothing if the callback returns the same document. */
  change: (change: Change<Document>) => void;
  /**
   * Starts a series of `changeLive` calls, for example when a drag begins. Undo then reverts the whole series in one
   * step.
   */
  snapshot: () => void;
  /** Changes the document during a drag, without an undo step of its own. */
  changeLive: (change: Change<Document>) => void;
  /** Cancels a series of `changeLive` calls. Restores the document and the redo steps from before the series. */
  dropStep: () => void;
  /**
   * Applies a change to every state in the history. For example, a removed empty text must not come back after an undo.
   */
  changeAll: (change: Change<Document>) => void;
  undo: () => void;
  redo: () => void;
  restart: (document: Document) => void;
}

interface History<Document> extends EditHistory<Document> {
  /** The history before the current series of `changeLive` calls. */
  beforeRun?: EditHistory<Document>;
}

/** A document with undo and redo. The returned functions stay the same, and always work on the latest document. */
export function useEditHistory<Document>(first: Document): [EditHistory<Document>, EditHistoryActions<Document>] {
  const [history, setHistory] = useState<History<Document>>(() => ({ past: [], present: first, future: [] }));
  const steps = useMemo<EditHistoryActions<Document>>(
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
