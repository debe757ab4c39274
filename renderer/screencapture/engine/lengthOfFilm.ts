import { filmElements, numberIn } from '../../../common/filmElements';
import { FRAMES_PER_SECOND } from '../../../common/recordingFormat';

const [CLUSTER, GROUP] = [0x1f43b675, 0xa0];
/** How the page's recorder begins each stretch of a film: it doesn't know yet how long that gets. */
const BEGINNING = [0x1f, 0x43, 0xb6, 0x75, 0x01, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff];
const WINDOW_BYTES = 2 ** 20;

/** Looks from the end: a film may be as large as the disk. */
async function findLastCluster(film: Blob): Promise<number | null> {
  for (let end = film.size; end > BEGINNING.length; end -= WINDOW_BYTES) {
    const start = Math.max(0, end - WINDOW_BYTES);
    // It may lie across both windows.
    const bytes = new Uint8Array(await film.slice(start, end + BEGINNING.length).arrayBuffer());
    for (let at = bytes.length - BEGINNING.length; at >= 0; at--) {
      if (BEGINNING.every((byte, place) => bytes[at + place] === byte)) return start + at;
    }
  }
  return null;
}

/** When the last picture or sound of a WebM film from the page's recorder ends, in milliseconds; 0 where that can't be read. */
export async function lengthOfFilm(film: Blob): Promise<number> {
  const begin = await findLastCluster(film);
  if (begin === null) return 0;
  let [clusterTime, last] = [0, 0];
  for await (const { id, data } of filmElements(film.slice(begin), new Set([CLUSTER, GROUP]))) {
    if (id === 0xe7 && data) clusterTime = numberIn(data);
    // Behind the number of its track a block tells its time within the cluster.
    else if ((id === 0xa3 || id === 0xa1) && data) {
      last = Math.max(last, clusterTime + new DataView(data.buffer, data.byteOffset).getInt16(1));
    }
  }
  return last + 1000 / FRAMES_PER_SECOND;
}
