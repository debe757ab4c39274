import { createRequire } from 'node:module';
import { join } from 'node:path';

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

let loaded: PeerPackage | null | undefined;

/** It holds a program for each kind of machine; null on one for which there is none. */
export function peerPackage(): PeerPackage | null {
  if (loaded !== undefined) return loaded;
  try {
    loaded = createRequire(join(process.cwd(), 'package.json'))('@roamhq/wrtc') as PeerPackage;
  } catch {
    loaded = null;
  }
  return loaded;
}
