import { createRequire } from 'node:module';
import { join } from 'node:path';

const NAME = '@roamhq/wrtc';

interface Sound {
  samples: Int16Array;
  sampleRate: number;
}

/** The parts that are used here of a package that gives Node the page's peer connections. */
interface PeerPackage {
  RTCPeerConnection: typeof RTCPeerConnection;
  nonstandard: {
    RTCAudioSink: new (track: MediaStreamTrack) => { ondata: ((sound: Sound) => void) | null; stop(): void };
  };
}

const requireHere = createRequire(join(process.cwd(), 'package.json'));

/** The package doesn't exist for some kinds of machines. */
export function hasPeerPackage(): boolean {
  try {
    return Boolean(requireHere.resolve(NAME));
  } catch {
    return false;
  }
}

/** Loaded with the first call: it is a large program of its own. */
export const loadPeerPackage = (): PeerPackage => requireHere(NAME) as PeerPackage;
