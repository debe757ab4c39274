import { DictationModalView } from './DictationModalView';
import { useVoiceNote } from './useVoiceNote';

/** Dialog for recording a voice note. */
export function DictationModal() {
  return <DictationModalView note={useVoiceNote()} />;
}
