/*
 * Converts the files of a message to attachment records with a value for nearly every field, so
 * that callers needn't check for missing ones. The address for downloading is chosen from several
 * that the server may send.
 */
import type { Attachment } from './records';
import { fileNameOf, isPayload, numberOrNull, type Payload, textOrEmpty, toWholeNumber } from './valueRules';

const OPENS_BY_ITSELF = /^(?:https?|blob|data):/i;

/**
 * The short address comes first, then `download_url` if it has a scheme that opens by itself. If
 * `download_url` is only a path such as "/files/7", `url` is preferred, and the path is used only
 * when `url` is empty.
 */
function attachmentDownloadUrl(file: Payload): string {
  const shortUrl = textOrEmpty(file.short_url);
  if (shortUrl) return shortUrl;
  const downloadUrl = textOrEmpty(file.download_url);
  return OPENS_BY_ITSELF.test(downloadUrl) ? downloadUrl : textOrEmpty(file.url) || downloadUrl;
}

export function toAttachment(value: unknown): Attachment {
  const file: Payload = isPayload(value) ? value : {};
  const attachment: Attachment = {
    id: toWholeNumber(file.id),
    name: fileNameOf(file),
    contentType: textOrEmpty(file.content_type) || textOrEmpty(file.mime_type),
    size: toWholeNumber(file.byte_size ?? file.size),
    downloadUrl: attachmentDownloadUrl(file),
    mlink: textOrEmpty(file.mlink),
    storageUrl: textOrEmpty(file.url),
    streamUrl: textOrEmpty(file.stream_url),
    apiDocumentPath: textOrEmpty(file.api_document_path),
    apiDownloadPath: textOrEmpty(file.api_download_path),
    mediaType: textOrEmpty(file.media_type),
    processingStatus: textOrEmpty(file.processing_status) || 'ready',
    thumbnailUrl: textOrEmpty(file.thumbnail_url),
    hlsPlaylistUrl: textOrEmpty(file.hls_playlist_url),
    playbackUrl: textOrEmpty(file.playback_url),
    previewUrl: textOrEmpty(file.preview_url),
    subtitleUrl: textOrEmpty(file.subtitle_url),
    durationSeconds: toWholeNumber(file.duration_seconds),
    widthPx: toWholeNumber(file.width_px),
    heightPx: toWholeNumber(file.height_px),
  };
  const durationMs = numberOrNull(file.duration_ms);
  // Unlike the other fields, this one is absent when the duration is missing, zero or negative.
  if (durationMs && durationMs > 0) attachment.durationMs = durationMs;
  return attachment;
}

/** The server sends `attachments`, a single `attachment`, or both. */
export function toAttachments({ attachments, attachment }: Payload): Attachment[] {
  // A list with entries takes precedence over the single `attachment`. An empty list falls through
  // to it.
  if (Array.isArray(attachments) && attachments.length > 0) {
    const files = attachments.map(toAttachment);
    // A newer server may send attachments without an ID, which this client can't show. They are dropped, unless all
    // attachments lack an ID.
    const known = files.filter(({ id }) => id);
    return known.length > 0 ? known : files;
  }
  return attachment ? [toAttachment(attachment)] : [];
}
