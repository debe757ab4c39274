import { useEffect, useMemo, useState } from 'react';
import { editorLog } from '../../editorLog';
import type { EditSteps } from '../../model/useEditHistory';
import { replaceRecord, type VideoAnnotation } from './videoAnnotations';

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
      const content = text.trim();
      // A box that nobody wrote in was never there: undoing mustn't bring it.
      if (!content) remove([typed.id], typed.content ? steps.change : steps.changeLive);
      else if (content !== typed.content) steps.change((now) => replaceRecord(now, { ...typed, content }));
    },
  };
}
