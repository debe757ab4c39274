/*
 * Fills a new company with the recordings from its seed. All recordings are created first, then
 * each gets its comments, shares and views, and finally its files. The files are only promised:
 * each blob receives a `make` function that draws the image or renders the video when it is
 * called. At the end the id counter jumps ahead, so seeding has to be finished before ids are
 * given to real uploads.
 */
import { writeFile } from 'node:fs/promises';
import type { RecordingSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import { duration } from '../company/duration';
import type { Person } from '../company/records';
import { type Blob, makeBlob } from './blobs';
import { drawScreen, SCREEN } from './drawScreen';
import { makeVideo } from './ffmpeg';
import { makeRecording, nextRecorderId, type Recording, recorderOf } from './recordings';

/**
 * Finds people by email, because the seed's short keys aren't used in the search. The result is
 * the company's own person object, which the access checks need since they compare identity. An
 * unknown key stops the seeding with an error.
 */
const personFinder = (company: Company) => (key: string) => {
  const email = company.seed.people[key]?.email;
  const person = [...company.people.values()].find((each) => each.email === email);
  if (!person) throw new Error(`The seed has no person ${key}.`);
  return person;
};

type ScreenLook = RecordingSeed['screens'][number];

/**
 * Keeps the promise and not only the result, so callers that arrive while the work is running
 * share that run. Later calls get the same promise, whatever its outcome.
 */
function once(make: () => Promise<void>): () => Promise<void> {
  let made: Promise<void> | null = null;
  return () => {
    made ??= make();
    return made;
  };
}

async function makeScreenVideo({ screens, seconds = 1 }: RecordingSeed, video: Blob): Promise<void> {
  const images = screens.map((_, index) => `${video.path}-${index}.png`);
  // The images are written one at a time, and all of them must be on disk before `makeVideo` reads
  // them.
  for (const [index, look] of screens.entries()) await writeFile(images[index] as string, drawScreen(...look));
  await makeVideo(video.path, images, seconds);
}

function addTalk(company: Company, recording: Recording, seed: RecordingSeed, find: (key: string) => Person): void {
  for (const { from, ago, text, at = null, replies = [] } of seed.comments ?? []) {
    const said = { anchorSeconds: at, at: company.now() - duration(ago) };
    const comment = { id: nextRecorderId(company), author: find(from), text, ...said, parent: null };
    recording.comments.push(comment);
    for (const [author, answer] of replies) {
      const id = nextRecorderId(company);
      // A reply is dated ten minutes after its comment (600,000 ms), so several replies to one
      // comment share the same time.
      const reply = { id, author: find(author), text: answer, anchorSeconds: null, at: said.at + 600_000 };
      recording.comments.push({ ...reply, parent: comment });
    }
  }
  for (const [key, permission] of Object.entries(seed.shares ?? {})) {
    recording.shares.push({ id: nextRecorderId(company), person: find(key), permission });
  }
  for (const [key, share] of Object.entries(seed.watched ?? {})) {
    // The seed gives the watched part as a fraction: 0.5 of a 90-second video becomes second 45. A
    // screenshot has no length and gets 0.
    const furthestSeconds = Math.round(share * (seed.seconds ?? 0));
    // The length of the key varies the plays between 1 and 3 without randomness, so each start
    // gives the same numbers: "robin" has 5 letters and gets 1 + 2 = 3 plays, "sam" gets 1.
    recording.views.set(find(key), {
      plays: 1 + (key.length % 3),
      furthestSeconds,
      at: recording.createdAt + 5_400_000,
    });
  }
}

/** Creates the sample recordings. Their videos and images are generated when they are first needed. */
export function seedRecordings(company: Company): void {
  const { recordings = [] } = company.seed;
  const find = personFinder(company);
  // Recordings take their ids in one go, before comments and shares draw from the same counter.
  // This keeps them consecutive, as `seededRecordingId` expects: place 1 is 501, place 2 is 502.
  const made = recordings.map((seed) => {
    const createdAt = company.now() - duration(seed.ago);
    const isVideo = seed.seconds !== undefined;
    return makeRecording(company, {
      kind: isVideo ? 'video' : 'screenshot',
      title: seed.title,
      description: seed.description ?? '',
      owner: find(seed.from),
      createdAt,
      capturedAt: new Date(createdAt).toISOString(),
      status: seed.failure ? 'failed' : 'ready',
      error: seed.failure ?? null,
      visibility: seed.visibility ?? 'company',
      callToAction: seed.callToAction ?? { label: '', url: '' },
      size: SCREEN,
      seconds: seed.seconds ?? null,
      summary: seed.summary ?? null,
      chapters: seed.chapters ?? [],
      transcript: seed.transcript ?? [],
      deletedAt: seed.deleted ? company.now() - duration(seed.deleted) : null,
    });
  });
  for (const [index, recording] of made.entries()) {
    const seed = recordings[index] as RecordingSeed;
    addTalk(company, recording, seed, find);
    const poster = makeBlob(company, 'poster.png', 'image/png');
    const video = recording.kind === 'video' ? makeBlob(company, 'recording.webm', 'video/webm') : null;
    poster.make = once(() => writeFile(poster.path, drawScreen(...(seed.screens[0] as ScreenLook))));
    if (video) video.make = once(() => makeScreenVideo(seed, video));
    // The blobs count as arrived although no file exists yet. Otherwise the payload would hold
    // back their addresses and nobody would ask for them.
    for (const blob of [poster, video]) if (blob) blob.hasArrived = true;
    // A screenshot uses one blob as both poster and media, so its image is drawn only once.
    Object.assign(recording, { poster, media: video ?? poster });
  }
  // New ids count up from the current Unix time. If a restart used old ids again, clients could confuse new uploads
  // with old ones.
  recorderOf(company).lastId = Math.floor(company.now() / 1000);
}
