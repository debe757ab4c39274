/*
 * Publishes a recording's status, its engagement numbers and its first view to the owner, each as
 * an event on the owner's private channel. Viewing data enters through `watch`, which saves the
 * view before it publishes, so the numbers sent already include the new play.
 */
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { commentCountOf, playsOf, webAddress } from './recordingPayload';
import { preferencesOf, type Recording } from './recordings';

function tellOwner(company: Company, { owner }: Recording, event: string, data: Record<string, unknown>): void {
  // The name holds both the owner's id and the company's id, so events for the same person id in
  // two companies have different channel names.
  const channel = `private-user-recorder-${owner.id}-business-${company.seed.id}`;
  company.push.publish(channel, `recording:${event}`, data);
}

export function notifyRecordingStatus(company: Company, recording: Recording): void {
  tellOwner(company, recording, 'status', {
    recording_id: recording.id,
    kind: recording.kind,
    title: recording.title,
    status: recording.status,
    error_message: recording.error,
    web_url: webAddress(company, recording),
    duration_seconds: recording.seconds,
    has_transcript: recording.transcript.length > 0,
    has_summary: recording.summary !== null,
  });
}

export function notifyRecordingEngagement(company: Company, recording: Recording): void {
  tellOwner(company, recording, 'engagement', {
    recording_id: recording.id,
    plays: playsOf(recording),
    unique_viewers: recording.views.size,
    comments_count: commentCountOf(recording),
    completion_rate: null,
  });
}

/**
 * Saves how far a user has watched a recording. Notifies the recording's owner about the first viewer, if the owner
 * wants this.
 */
export function watch(company: Company, recording: Recording, viewer: Person, untilSecond: number): void {
  const earlier = recording.views.get(viewer);
  // The owner's own views don't count here. An owner who checks the recording first doesn't use up
  // the first-view notice.
  const others = [...recording.views.keys()].filter((person) => person !== recording.owner);
  // This must be worked out before the view is stored, otherwise the viewer would already be among
  // the others.
  const isFirst = viewer !== recording.owner && others.length === 0;
  // Each call adds one play, but the furthest point never moves back: after 40 seconds, a second
  // viewing up to 12 still leaves 40.
  recording.views.set(viewer, {
    plays: (earlier?.plays ?? 0) + 1,
    furthestSeconds: Math.max(earlier?.furthestSeconds ?? 0, untilSecond),
    at: company.now(),
  });
  notifyRecordingEngagement(company, recording);
  if (!isFirst || !preferencesOf(company, recording.owner).notifyFirstView) return;
  tellOwner(company, recording, 'first_view', {
    recording_id: recording.id,
    title: recording.title,
    watcher: viewer.name,
    watched_at: isoTime(company.now()),
  });
}
