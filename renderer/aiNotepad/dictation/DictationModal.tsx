import { DictationModalView } from './DictationModalView';
import { useVoiceNote } from './useVoiceNote';

/** A voice note, for as long as it is open. */
export function DictationModal() {
  return <DictationModalView note={useVoiceNote()} />;
}
