import type { SoundSource, TranscriptGap } from '../../../../../common/zozuri/zozuriRecords';

/** A chunk of audio with its source, and the time at which it was heard. */
export interface AudioChunk {
  source: SoundSource;
  audio: Uint8Array;
  fedAt: number;
}

/** Audio has 16,000 samples per second, one channel and 16 bits. */
const BYTES_PER_MS = 32;
/** Audio with a lower peak contains no speech. The highest possible peak is 32,768. */
const AUDIBLE_PEAK = 400;

function isAudible(audio: Uint8Array): boolean {
  const samples = new DataView(audio.buffer, audio.byteOffset, audio.byteLength);
  for (let place = 0; place + 1 < audio.length; place += 2) {
    if (Math.abs(samples.getInt16(place, true)) > AUDIBLE_PEAK) return true;
  }
  return false;
}

interface Gap {
  startAt: number;
  endAt: number;
  sources: Set<SoundSource>;
  isAudible: boolean;
}

/** Collects the audio that can't be transcribed, and combines it into a single gap in the transcript. */
export function createGapCollector() {
  let gap: Gap | null = null;
  return {
    add({ source, audio, fedAt }: AudioChunk): void {
      const startAt = fedAt - audio.length / BYTES_PER_MS;
      gap ??= { startAt, endAt: fedAt, sources: new Set(), isAudible: false };
      gap.startAt = Math.min(gap.startAt, startAt);
      gap.endAt = Math.max(gap.endAt, fedAt);
      gap.sources.add(source);
      gap.isAudible ||= isAudible(audio);
    },

    /**
     * Returns a single gap for all audio that was lost since the last call. Null when this audio contained no speech.
     */
    take(): TranscriptGap | null {
      const lost = gap;
      gap = null;
      if (!lost?.isAudible) return null;
      return {
        gap: true,
        startAt: Math.round(lost.startAt),
        endAt: Math.round(lost.endAt),
        sources: [...lost.sources],
        reason: 'connection',
        engine: 'cloud',
      };
    },
  };
}
