import { useEffect, useMemo, useState } from 'react';
import { editorLog } from '../../editorLog';
import type { EditSteps } from '../../model/useEditHistory';
import { labelIdOf, type VideoAnnotation } from './videoAnnotations';

const VIDEO_TAG = '[screencapture/VideoEditor]';

/** The text that is being typed over a clip. */
export function useTypedText(
  records: VideoAnnotation[],
  steps: EditSteps<VideoAnnotation[]>,
  remove: (ids: readonly string[], change: EditSteps<VideoAnnotation[]>['change']) => void,
) {
  const [typingId, setTypingId] = useState<string | null>(null);
  /** What the field held when the typing last rested. */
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
    /** With the text that is being typed. */
    typedRecords,
    typeIn: setTypingId,
    hearWords: (text: string) => typed && setWords({ id: typed.id, text }),
    commitText(text: string) {
      setTypingId(null);
      setWords(null);
      if (!typed) return;
      const { id } = typed;
      const content = text.trim();
      // The first words belong to the step that drew the box, and one that nobody wrote in was never there: no undoing may
      // bring an empty box, which would be saved into the film.
      const change = typed.content ? steps.change : steps.changeAll;
      // The arrow of a comment stays without its words.
      const isLabel = records.some((record) => labelIdOf(record) === id);
      if (!content && !typed.content && !isLabel) steps.dropStep();
      if (!content) remove([id], change);
      else if (content !== typed.content)
        change((now) => now.map((record) => (record.id === id ? { ...record, content } : record)));
    },
  };
}
