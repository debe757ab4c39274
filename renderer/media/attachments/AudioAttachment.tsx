/*
 * Shows an audio message in one of two layouts around the same player element: a voice note gets
 * the player alone, other audio also gets a file card and a download button above it. The address
 * is resolved from the file's two URLs and the session ID in the store. If the player reports a
 * refusal, new addresses are requested for the file.
 */
import { useDispatch, useSelector } from 'react-redux';
import { selectSessionId } from '../../auth/authSelectors';
import { FileCard } from '../../composer/pieces/FileCard';
import { resolveMediaUrl } from '../../foundation/addresses';
import type { AppDispatch } from '../../foundation/store/store';
import { AudioPlayer } from '../AudioPlayer';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import { refreshFileAddresses } from '../refreshFileAddresses';
import styles from './attachments.module.css';
import { DownloadAction } from './DownloadAction';

export function AudioAttachment(file: MultimediaMsgProps) {
  const dispatch = useDispatch<AppDispatch>();
  const sessionId = useSelector(selectSessionId);
  const { name = '', size, voiceNote = false, durationMs, downloadProgress } = file;
  const address = resolveMediaUrl(file.downloadUrl, file.storageUrl, sessionId);
  // Nothing here waits for the renewal. A new address reaches the player only when this component
  // renders again with changed props.
  const onRefused = () => void dispatch(refreshFileAddresses(file.fileId));
  const soundOf = { messageId: file.id, fileId: file.fileId };
  const player = (
    <AudioPlayer src={address} durationMs={durationMs} voiceNote={voiceNote} soundOf={soundOf} onRefused={onRefused} />
  );
  if (voiceNote) {
    return (
      <div className={styles.voice} data-testid="voice-note-player">
        {player}
      </div>
    );
  }
  return (
    <div className={styles.audio}>
      <div className={styles.audioHead}>
        <FileCard name={name} size={size} downloadProgress={downloadProgress} />
        <DownloadAction file={file} />
      </div>
      {player}
    </div>
  );
}
