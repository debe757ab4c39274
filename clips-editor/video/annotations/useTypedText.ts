import { useEffect, useMemo, useState } from 'react';
import { editorLog } from '../../editorLog';
import { annotationBounds } from '../../model/annotationBoxes';
import type { EditHistoryActions } from '../../model/useEditHistory';
import { annotationShapes, labelIdOf, type VideoAnnotation } from './videoAnnotations';

const VIDEO_TAG = '[screencapture/VideoEditor]';

/**
 * Returns the annotation with this text. Moves it up if the last lines would otherwise be cut off at the lower edge of
 * the video.
 */
function withText(record: VideoAnnotation, content: string, videoHeight: number): VideoAnnotation {
  const next = { ...record, content };
  const height = Math.max(0, ...annotationShapes(next, 1, 1).map((shape) => annotationBounds(shape).height));
  return { ...next, y: Math.min(next.y, Math.max(0, videoHeight - height)) };
}

export function useTypedText(
  records: VideoAnnotation[],
  videoHeight: number,
  steps: EditHistoryActions<VideoAnnotation[]>,
  remove: (ids: readonly string[], change: EditHistoryActions<VideoAnnotation[]>['change']) => void,
) {
  const [typingId, setTypingId] = useState<string | null>(null);
  /** The text being typed, updated only when the user pauses. */
  const [words, setWords] = useState<{ id: string; text: string } | null>(null);
  const typed = records.find(({ id }) => id === typingId);
  const typedRecords = useMemo(() => {
    const isTyped = words !== null && words.id === typingId;
    return isTyped
      ? records.map((record) => (record.id === words.id ? withText(record, words.text, videoHeight) : record))
      : records;
  }, [records, words, typingId, videoHeight]);

  const isLost = typingId !== null && !typed;
  useEffect(() => {
    if (!isLost) return;
    editorLog.warn(VIDEO_TAG, '[text] editor pointed at a missing box — clearing', typingId);
    setTypingId(null);
  }, [isLost, typingId]);

  return {
    typed,
    /** All annotations, including the text being typed. */
    typedRecords,
    typeIn: setTypingId,
    hearWords: (text: string) => typed && setWords({ id: typed.id, text }),
    commitText(text: string) {
      setTypingId(null);
      setWords(null);
      if (!typed) return;
      const { id } = typed;
      const content = text.trim();
      // Adds the first text of a new box to every state in the undo history. Otherwise, an undo could bring back the
      // empty box.
      const change = typed.content ? steps.change : steps.changeAll;
      // Drops the undo step of a new text that stays empty. The step of a comment is kept, because it also contains the
      // arrow.
      const isLabel = records.some((record) => labelIdOf(record) === id);
      if (!content && !typed.content && !isLabel) steps.dropStep();
      if (!content) remove([id], change);
      else if (content !== typed.content)
        change((now) => now.map((record) => (record.id === id ? withText(record, content, videoHeight) : record)));
    },
  };
}
