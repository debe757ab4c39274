/*
 * Shows the transcript of a voice message, or a text in its place while it is being made or after
 * it has failed.
 */
import { Captions } from 'lucide-react';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import type { VoiceTranscript } from '../../../server/chatAdapters/records';
import styles from './rowParts.module.css';

function textOf({ status, text, error }: VoiceTranscript): string {
  if (status === 'completed') return text ?? '';
  // An empty error counts as missing and gives way to the general text.
  if (status === 'failed') return error || translator.__('chat_transcript_unavailable');
  // A status other than these two counts as still in progress.
  return translator.__('chat_transcribing');
}

/** The transcript of a voice message. It arrives later than the message, so screen readers announce it. */
export function VoiceTranscriptCard({ transcript }: { transcript: VoiceTranscript }) {
  return (
    <div className={styles.transcript} role="status" data-status={transcript.status}>
      <Icon
        icon={Captions}
        size={14}
        aria-hidden={undefined}
        aria-label={translator.__('chat_transcript')}
        role="img"
      />
      <span dir="auto">{textOf(transcript)}</span>
    </div>
  );
}
