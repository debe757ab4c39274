import type { ClipSegment } from '../segments/clipSegments';
import { decodePictures } from './decodePictures';
import type { RecordedPictures } from './readRecordedPictures';

interface PictureTaking {
  film: Blob;
  pictures: RecordedPictures;
  segment: ClipSegment;
  fps: number;
  /** When something that is drawn over the film comes or goes, in its seconds. */
  changes: readonly number[];
  /** With the time in the film that it is drawn for. */
  onPicture: (picture: VideoFrame, time: number) => Promise<void>;
}

/** A screen may stand still for minutes, in which people want to jump about all the same. */
const LONGEST_STILL = 1;

/** The moments from one picture to the next at which the new clip needs a picture, the first of them included. */
export function momentsBetween(from: number, until: number, changes: readonly number[]): number[] {
  const moments = [from];
  for (const change of [...changes.filter((time) => time > from && time < until).toSorted((a, b) => a - b), until]) {
    let last = moments.at(-1) ?? from;
    while (change - last > LONGEST_STILL) {
      last += LONGEST_STILL;
      moments.push(last);
    }
    if (change < until) moments.push(change);
  }
  return moments;
}

/** Gives every picture that a part of a film shows, from its first moment to its last. */
export async function takePictures(taking: PictureTaking): Promise<void> {
  const { film, pictures, segment, fps, changes, onPicture } = taking;
  const step = 1 / fps;
  let shown: VideoFrame | null = null;
  let taken = Number.NEGATIVE_INFINITY;
  /** Takes the shown picture, which stays until the next one comes. */
  const takeShown = async (end: number) => {
    const until = Math.min(end, segment.end);
    const from = Math.max(segment.start, (shown?.timestamp ?? 0) / 1e6);
    // Of a film with more pictures than the new clip shall have, some are left out; never the one that stays.
    const isPassing = from - taken < 0.9 * step && until - from < step;
    if (!shown || from >= until || isPassing) return;
    for (const time of momentsBetween(from, until, changes)) {
      await onPicture(shown, time);
      taken = time;
    }
  };
  try {
    for await (const picture of decodePictures(film, pictures, segment)) {
      await takeShown(picture.timestamp / 1e6);
      shown?.close();
      shown = picture;
      if (picture.timestamp / 1e6 >= segment.end) return;
    }
    await takeShown(segment.end);
  } finally {
    shown?.close();
  }
}
