/*
 * Chooses how an attachment of a message is shown, from its content type and its processing
 * status. Pending and failed files are handled first, because they may have no playable or
 * viewable version yet. What remains goes to the component for videos, sounds, images or other
 * files. Videos get a list of addresses to try in order, so that one broken version doesn't make
 * the video unplayable.
 */
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { selectSessionId } from '../auth/authSelectors';
import { resolveMediaUrl } from '../foundation/addresses';
import { withErrorHandler } from '../foundation/controls/withErrorHandler';
import { uniqueTexts } from '../foundation/utils/uniqueTexts';
import { AudioAttachment } from './attachments/AudioAttachment';
import { FileAttachment } from './attachments/FileAttachment';
import { ImageAttachment } from './attachments/ImageAttachment';
import { ProcessingAttachment } from './attachments/ProcessingAttachment';
import { VideoAttachment } from './attachments/VideoAttachment';
import { attachmentTileSize, videoSourceUrl } from './attachmentTile';
import type { MultimediaMsgProps } from './MultimediaMsgProps';
import { mediaCacheKeyOf } from './mediaCacheKeyOf';
import { fileLogLine } from './openAttachment';
import { useCachedImage } from './useCachedImage';

/** True when the browser can play HLS playlists. Most browsers can only play plain video files. */
const canPlayLists = () => document.createElement('video').canPlayType('application/vnd.apple.mpegurl') !== '';

function ReadyVideo({ file, address }: { file: MultimediaMsgProps; address: string }) {
  const note = fileLogLine('poster download', file);
  const cached = useCachedImage({ key: mediaCacheKeyOf(file), address: file.thumbnailUrl, note });
  const { hlsPlaylistUrl, playbackUrl, thumbnailUrl = '' } = file;
  // The order is the order of the attempts: the playlist if the browser supports it, then the
  // converted video, then the original. Equal addresses are tried only once.
  const sources = uniqueTexts(hlsPlaylistUrl && canPlayLists() ? hlsPlaylistUrl : '', playbackUrl, address);
  // Until the cached poster is available, the thumbnail's own address is used.
  return <VideoAttachment file={file} sources={sources} poster={cached || thumbnailUrl} />;
}

/** While the server is processing a video, plays the original upload if the browser supports its format. */
function PendingVideo({ file, address }: { file: MultimediaMsgProps; address: string }) {
  // Holds the address that failed instead of a boolean, so that a new address gets another
  // attempt.
  const [unreadable, setUnreadable] = useState('');
  if (unreadable === address) return <ProcessingAttachment {...file} />;
  return <VideoAttachment file={file} sources={[address]} onUnreadable={() => setUnreadable(address)} />;
}

/** Shows one attachment of a message: an image, a video, a sound or another file. */
export const MultimediaMsgContainer = withErrorHandler(function MultimediaMsg(file: MultimediaMsgProps) {
  const sessionId = useSelector(selectSessionId);
  const { contentType, name, processingStatus, downloadUrl, storageUrl, fill } = file;
  // With these arguments, the kind depends only on the content type. For example,
  // "video/quicktime" gives V and "application/pdf" gives I.
  const [kind] = attachmentTileSize(contentType, file.previewUrl, false, true);
  const isPending = processingStatus === 'pending';
  const hasFailed = processingStatus === 'failed';
  // In a grid, a tile never gets a player while its file is pending or after processing has
  // failed. This must come before the branches below, which may return a video.
  if (fill && (isPending || hasFailed)) return <ProcessingAttachment {...file} />;

  const address = resolveMediaUrl(downloadUrl, storageUrl, sessionId);
  if (isPending) {
    return kind === 'V' && address ? (
      <PendingVideo file={file} address={address} />
    ) : (
      <ProcessingAttachment {...file} />
    );
  }
  // A failed video with a download address skips this block and is shown by `ReadyVideo` below,
  // which can still play the original. For the rest, `videoSourceUrl` also checks the extension,
  // so "clip.mov" with a generic content type still gets a player.
  if (hasFailed && !(kind === 'V' && downloadUrl)) {
    const upload = videoSourceUrl(contentType, name, address, storageUrl);
    if (!upload) return <ProcessingAttachment {...file} />;
    return (
      <VideoAttachment file={file} sources={[upload]} poster={file.thumbnailUrl || file.previewUrl || undefined} />
    );
  }
  if (kind === 'V') return <ReadyVideo file={file} address={address} />;
  if (kind === 'A') return <AudioAttachment {...file} />;
  return kind === 'T' ? <ImageAttachment {...file} /> : <FileAttachment {...file} />;
});
