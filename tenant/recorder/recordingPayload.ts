/*
 * Turns recordings, share links, comments and views into the plain objects that clients receive.
 * The same recording gives different results for different viewers: ownership and shares decide
 * the permission flags and who gets the annotations file. Counts are calculated from the stored
 * comments and views at each call, and the push events use the same helpers, so both report the
 * same numbers.
 */
import { DAY_MS } from '../../common/durations';
import type { Company } from '../company/Company';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { blobAddress, sizeOf } from './blobs';
import { type Comment, canEdit, isSharedWith, type Recording, type ShareLink } from './recordings';

const KEPT_DAYS = 30;

const personOf = ({ id, name }: Person) => ({ id, name });

export const webAddress = (company: Company, { id }: Recording): string =>
  `${company.address}/apps/recorder/recordings/${id}`;

export function shareLinkPayload(company: Company, link: ShareLink) {
  // A link without an expiry date never expires. One that expires exactly now still counts as
  // active, because only an earlier time passes the comparison.
  const isExpired = link.expiresAt !== null && Date.parse(link.expiresAt) < company.now();
  return {
    id: link.id,
    token: link.token,
    url: `${company.address}/r/${link.token}`,
    embed_url: `${company.address}/r/${link.token}/embed`,
    label: link.label,
    auto: link.auto,
    expires_at: link.expiresAt,
    revoked_at: isoTime(link.revokedAt),
    password: link.hasPassword,
    require_email: link.requireEmail,
    allow_download: link.allowDownload,
    max_views: link.maxViews,
    view_count: link.views,
    status: link.revokedAt ? 'revoked' : isExpired ? 'expired' : 'active',
  };
}

/**
 * People are compared as objects, not by id, so the viewer must be the same object that is stored
 * as author or owner. The owner may delete other people's comments too.
 */
function commentPayload(comment: Comment, recording: Recording, viewer: Person) {
  return {
    id: comment.id,
    parent_comment_id: comment.parent?.id ?? null,
    author: personOf(comment.author),
    body: comment.text,
    anchor_seconds: comment.anchorSeconds,
    created_at: isoTime(comment.at),
    can_delete: comment.author === viewer || recording.owner === viewer,
  };
}

/**
 * Replies go one level deep. They are built with `commentPayload`, which doesn't look for further
 * replies.
 */
export const threadPayload = (comment: Comment, recording: Recording, viewer: Person) => ({
  ...commentPayload(comment, recording, viewer),
  replies: recording.comments
    .filter(({ parent }) => parent === comment)
    .map((reply) => commentPayload(reply, recording, viewer)),
});

/** Counts the comments without their replies, as the client does. */
export const commentCountOf = ({ comments }: Recording): number => comments.filter(({ parent }) => !parent).length;

/**
 * Repeated viewings count here, unlike in the number of unique viewers: two people with 3 plays
 * and 1 play give 4 plays.
 */
export const playsOf = ({ views }: Recording): number => [...views.values()].reduce((sum, { plays }) => sum + plays, 0);

/**
 * Caption languages depend on the transcript alone, so a recording without one offers none, in
 * line with `has_transcript`.
 */
const captionsOf = ({ transcript }: Recording) =>
  transcript.length > 0
    ? [
        { language: 'en', label: 'English', source: true },
        { language: 'de', label: 'Deutsch' },
      ]
    : [];

export function recordingPayload(company: Company, recording: Recording, viewer: Person) {
  // The address of the media is held back until processing has succeeded. The thumbnail's address
  // doesn't wait for this and can appear earlier.
  const isReady = recording.status === 'ready';
  const mayEdit = canEdit(recording, viewer);
  // Editors can download even when downloads are turned off for everybody else.
  const mayDownload = mayEdit || recording.allowDownload;
  // Only the automatic link counts as the public address. Links made by hand are skipped, and so
  // are automatic ones that were revoked when the visibility changed.
  const publicLink = recording.links.find(({ auto, revokedAt }) => auto && !revokedAt);
  // A blob exists before its file does, so its address is given out only once the file has
  // arrived.
  const addressOf = (blob: Recording['media']) => (blob?.hasArrived ? blobAddress(company, blob) : null);
  // Null means the recording isn't deleted, and `days_until_purge` passes that null on. Otherwise
  // the remaining time is rounded up to whole days: a recording deleted 2.5 days ago has 27.5 days
  // left and shows 28.
  const purgeAt = recording.deletedAt === null ? null : recording.deletedAt + KEPT_DAYS * DAY_MS;
  return {
    id: recording.id,
    kind: recording.kind,
    title: recording.title,
    description: recording.description || null,
    owner: personOf(recording.owner),
    source: 'desktop',
    client_capture_id: recording.clientCaptureId,
    captured_at: recording.capturedAt,
    created_at: isoTime(recording.createdAt),
    status: recording.status,
    processing_stage: recording.status === 'processing' ? 'transcoding' : null,
    error_message: recording.error,
    deleted: recording.deletedAt !== null,
    days_until_purge: purgeAt && Math.ceil((purgeAt - company.now()) / DAY_MS),
    content_type: recording.media?.type ?? null,
    byte_size: sizeOf(recording.media),
    width: recording.size?.width ?? null,
    height: recording.size?.height ?? null,
    duration_seconds: recording.seconds,
    url: isReady ? addressOf(recording.media) : null,
    thumbnail_url: addressOf(recording.poster),
    web_url: webAddress(company, recording),
    public_url: publicLink ? shareLinkPayload(company, publicLink).url : null,
    has_annotations: recording.annotations !== null,
    // This file can contain the original image, including what the user has covered with annotations. So only people
    // who can edit the recording get the file.
    annotations_url: mayEdit ? addressOf(recording.annotations) : null,
    visibility: recording.visibility,
    permission: mayEdit ? 'editor' : 'viewer',
    shared_with: recording.shares.map(({ person, permission }) => ({
      user_id: person.id,
      name: person.name,
      permission,
    })),
    is_shared_with_me: isSharedWith(recording, viewer),
    allow_download: recording.allowDownload,
    can_download: mayDownload,
    can_edit: mayEdit,
    can_delete: recording.owner === viewer,
    views_count: playsOf(recording),
    unique_viewers_count: recording.views.size,
    comments_count: commentCountOf(recording),
    cta_label: recording.callToAction.label || null,
    cta_url: recording.callToAction.url || null,
    language: recording.transcript.length > 0 ? 'en' : null,
    has_transcript: recording.transcript.length > 0,
    caption_languages: captionsOf(recording),
    summary_markdown: recording.summary,
    chapters: recording.chapters.map(({ start, title }) => ({ start_seconds: start, title })),
  };
}

/**
 * The last second is forgiven: a 60-second video counts as completed from second 59. A recording
 * without a length, such as a screenshot, never counts as completed.
 */
export const viewerPayload = (company: Company, { views, seconds }: Recording) =>
  [...views].map(([person, { plays, furthestSeconds, at }]) => ({
    user_id: person.id,
    name: person.name,
    avatar_url: avatarOf(company, person).url,
    furthest_seconds: furthestSeconds,
    completed: seconds !== null && furthestSeconds >= seconds - 1,
    last_watched_at: isoTime(at),
    plays,
  }));
