import { useEffect, useMemo, useState } from 'react';
import { editorLog } from '../../editorLog';
import type { EditSteps } from '../../model/useEditHistory';
import { labelIdOf, type VideoAnnotation } from './videoAnnotations';

const VIDEO_TAG = '[screencapture/VideoEditor]';

/** Manages the text being typed over a video. */
export function useTypedText(
  records: VideoAnnotation[],
  steps: EditSteps<VideoAnnotation[]>,
  remove: (ids: readonly string[], change: EditSteps<VideoAnnotation[]>['change']) => void,
) {
  const [typingId, setTypingId] = useState<string | null>(null);
  /** Text in the field after the last pause in typing. */
  const [words, setWords] = useState<{ id: string; text: string } | null>(null);
  const typed = records.find(({ id }) => id === typingId);
  const typedRecords = useMemo(() => {
    const isTyped = words !== null && words.id === typingId;
    return isTyped
      ? records.map((record) => (record.id === words.id ? { ...record, content: words.text } : record))
      : records;
  }, [records, words, typingId]);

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
      // A new text box and its first text are one undo step. If the user types nothing, the box is removed from the
      // whole history. Otherwise, an undo could bring back the empty box, and it would be saved in the video.
      const change = typed.content ? steps.change : steps.changeAll;
      // Without a text, the label of a comment is removed, but its arrow is kept. The arrow belongs to the same undo
      // step, so the step must not be dropped.
      const isLabel = records.some((record) => labelIdOf(record) === id);
      if (!content && !typed.content && !isLabel) steps.dropStep();
      if (!content) remove([id], change);
      else if (content !== typed.content)
        change((now) => now.map((record) => (record.id === id ? { ...record, content } : record)));
    },
  };
}
