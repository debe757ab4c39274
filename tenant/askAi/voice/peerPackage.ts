import { createRequire } from 'node:module';
import { join } from 'node:path';

const NAME = '@roamhq/wrtc';

interface Sound {
  samples: Int16Array;
  sampleRate: number;
}

/** The WebRTC package for Node, reduced to the parts that we use. */
interface PeerPackage {
  RTCPeerConnection: typeof RTCPeerConnection;
  nonstandard: {
    RTCAudioSink: new (track: MediaStreamTrack) => { ondata: ((sound: Sound) => void) | null; stop(): void };
  };
}

const requireHere = createRequire(join(process.cwd(), 'package.json'));

/** False when the WebRTC package isn't installed. */
export function hasPeerPackage(): boolean {
  try {
    return Boolean(requireHere.resolve(NAME));
  } catch {
    return false;
  }
}

/** Loads the package only when a call begins, because it is large. */
export const loadPeerPackage = (): PeerPackage => requireHere(NAME) as PeerPackage;
