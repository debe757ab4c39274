/*
 * Feeds packets to an audio decoder and passes each decoded piece to `onSound`, which must use it
 * at once because it is closed right after the call. An error from the decoder or the callback
 * stops the loop and is thrown after cleanup. An abort ends the work early without an error.
 */
import type { Packet, RecordedTrack } from './readRecordedSound';

/** Maximum number of packets waiting to be decoded. */
const LONGEST_QUEUE = 100;

/** Decodes packets one by one, so that only a moment of decoded audio is in memory. */
export async function decodePackets(
  { codec, channels, sampleRate, header }: RecordedTrack,
  packets: Iterable<Packet>,
  onSound: (sound: AudioData) => void,
  signal?: AbortSignal,
): Promise<void> {
  let failure: Error | null = null;
  let goOn = () => {};
  const fail = (error: Error) => {
    failure ??= error;
    goOn();
  };
  const decoder = new AudioDecoder({
    output(sound) {
      try {
        onSound(sound);
      } catch (error) {
        fail(error as Error);
      }
      sound.close();
    },
    error: fail,
  });
  decoder.addEventListener('dequeue', () => goOn());
  try {
    decoder.configure({ codec, numberOfChannels: channels, sampleRate, description: header });
    for (const { data, time } of packets) {
      if (signal?.aborted || failure) break;
      decoder.decode(new EncodedAudioChunk({ type: 'key', timestamp: Math.round(1000 * time), data }));
      if (decoder.decodeQueueSize < LONGEST_QUEUE) continue;
      // Once 100 packets are waiting, feeding resumes only at 50 or fewer. Both a dequeue and a
      // failure call `goOn`, so a broken decoder can't leave this waiting forever.
      while (!failure && decoder.decodeQueueSize > LONGEST_QUEUE / 2) {
        await new Promise<void>((resolve) => {
          goOn = resolve;
        });
      }
    }
    if (!failure && !signal?.aborted) await decoder.flush();
  } finally {
    if (decoder.state !== 'closed') decoder.close();
  }
  if (failure) throw failure;
}
