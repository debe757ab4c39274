import { FRAMES_PER_SECOND } from '../../../common/recordingFormat';
import { numberIn, webmElements } from '../../../common/webmElements';

const [CLUSTER, GROUP] = [0x1f43b675, 0xa0];
/**
 * A WebM recording consists of clusters, which begin with these bytes. The last eight mean that the recorder didn't
 * know the cluster's size.
 */
const BEGINNING = [0x1f, 0x43, 0xb6, 0x75, 0x01, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff];
const WINDOW_BYTES = 2 ** 20;

/**
 * Returns the position of the last WebM cluster. Searches backwards from the end, because reading a very large
 * recording from its start would take too long.
 */
async function findLastCluster(video: Blob): Promise<number | null> {
  for (let end = video.size; end > BEGINNING.length; end -= WINDOW_BYTES) {
    const start = Math.max(0, end - WINDOW_BYTES);
    // Reads a few bytes more than `WINDOW_BYTES`, because the beginning of a cluster could be split between two reads.
    const bytes = new Uint8Array(await video.slice(start, end + BEGINNING.length).arrayBuffer());
    for (let at = bytes.length - BEGINNING.length; at >= 0; at--) {
      if (BEGINNING.every((byte, place) => bytes[at + place] === byte)) return start + at;
    }
  }
  return null;
}

/** Returns when the last frame or audio of a WebM recording ends, in milliseconds. 0 if that can't be determined. */
export async function lengthOfVideo(video: Blob): Promise<number> {
  const begin = await findLastCluster(video);
  if (begin === null) return 0;
  let [clusterTime, last] = [0, 0];
  for await (const { id, data } of webmElements(video.slice(begin), new Set([CLUSTER, GROUP]))) {
    if (id === 0xe7 && data) clusterTime = numberIn(data);
    // A WebM block begins with its track number, followed by its time within the cluster.
    else if ((id === 0xa3 || id === 0xa1) && data) {
      last = Math.max(last, clusterTime + new DataView(data.buffer, data.byteOffset).getInt16(1));
    }
  }
  // A crash can interrupt the recorder before the first frame of a cluster. The video then ends with the previous cluster.
  return last === 0 ? lengthOfVideo(video.slice(0, begin)) : last + 1000 / FRAMES_PER_SECOND;
}
