/*
 * Takes an uploaded recording from "processing" to "ready" or "failed" and tells its owner about
 * both changes. The order is fixed: claim a delay and an outcome, wait, index the video, measure
 * the file, make the poster, write the transcript. Each step changes the shared recording object,
 * so a payload built in between shows the state reached so far.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Company } from '../company/Company';
import { makeBlob } from './blobs';
import { indexVideo, probeMedia, takePoster } from './ffmpeg';
import { notifyRecordingStatus } from './recorderEvents';
import { preferencesOf, type Recording, recorderOf } from './recordings';

const USUAL_DELAY = 1500;

/**
 * With `left` at 2, the next two calls get the plan's delay and failure. The third finds 0 and
 * gets the usual delay without a failure.
 */
function takePlan(company: Company): { delayMs: number; failure: string | null } {
  const { plan } = recorderOf(company);
  if (!plan || plan.left <= 0) return { delayMs: USUAL_DELAY, failure: null };
  plan.left -= 1;
  return plan;
}

/** Creates a thumbnail if the client has sent none. */
async function makePoster(company: Company, recording: Recording): Promise<void> {
  if (!recording.media || recording.poster) return;
  if (recording.kind === 'screenshot') recording.poster = recording.media;
  else {
    const poster = makeBlob(company, 'poster.jpg', 'image/jpeg');
    await takePoster(recording.media.path, poster.path);
    poster.hasArrived = true;
    recording.poster = poster;
  }
}

function writeDown(recording: Recording): void {
  recording.transcript = [{ start: 0, end: recording.seconds ?? 1, text: 'This is what the recording says.' }];
  recording.summary = `**${recording.title}** shows how it is done, step by step.`;
}

/** Prepares an uploaded recording for playing, and creates its thumbnail and transcript. */
export async function processRecording(company: Company, recording: Recording): Promise<void> {
  const { media } = recording;
  if (!media) return;
  recording.status = 'processing';
  recording.error = null;
  notifyRecordingStatus(company, recording);
  const { delayMs, failure } = takePlan(company);
  // Without `ref: false`, a pending wait would keep the process alive at shutdown.
  await wait(delayMs, undefined, { ref: false });
  // The recording can receive another file during the wait. This run then ends without reporting a
  // status for the replaced file.
  if (recording.media !== media) return;
  try {
    // Indexing comes before probing, because a freshly recorded video may carry no length until it
    // is rewritten.
    if (recording.kind === 'video') await indexVideo(media.path, media.type);
    const facts = await probeMedia(media.path);
    if (facts) {
      recording.size = { width: facts.width, height: facts.height };
      recording.seconds = recording.kind === 'video' ? (facts.seconds ?? recording.seconds) : null;
    }
    await makePoster(company, recording);
  } catch {
    // A video that ffmpeg can't read gets no thumbnail, but is kept.
  }
  if (recording.kind === 'video' && preferencesOf(company, recording.owner).transcribe) writeDown(recording);
  recording.status = failure ? 'failed' : 'ready';
  recording.error = failure;
  notifyRecordingStatus(company, recording);
}
