/*
 * Answers a WebRTC offer and turns the caller's sound into transcript events. Frames from the
 * incoming track are reduced to about 16 kHz and written to the listener's stdin; each line that
 * it prints is parsed and sent back over the data channel that the caller opened. Channel and sink
 * arrive through events, so `events` and `stopHearing` start out empty and are filled later.
 */
import { createInterface } from 'node:readline';
import { parseTranscribedLine, startListener } from '../../notepad/listen';
import { loadPeerPackage } from './peerPackage';

const HEARD_RATE = 16_000;
const GATHERING_MS = 2000;

/** Lowers the sample rate by averaging neighbouring samples. */
function slowDown(samples: Int16Array, sampleRate: number): Buffer {
  // The step is a whole number. At 48,000 Hz it is 3, so 480 samples become 160; samples at the
  // end that don't fill a step are dropped.
  const step = Math.max(1, Math.round(sampleRate / HEARD_RATE));
  const slower = Int16Array.from({ length: Math.floor(samples.length / step) }, (_, place) => {
    const together = samples.subarray(place * step, (place + 1) * step);
    return together.reduce((sum, sample) => sum + sample, 0) / step;
  });
  return Buffer.from(slower.buffer);
}

/** Accepts a WebRTC call, and sends the caller a transcript of each sentence that they say. */
export async function transcribeCaller(offer: string): Promise<{ answer: string; hangUp: () => void }> {
  const peers = loadPeerPackage();
  const peer = new peers.RTCPeerConnection();
  const listener = startListener();
  // An 'error' event without a handler would be thrown, so the empty handler must stay.
  listener.on('error', () => {});
  let events: RTCDataChannel | null = null;
  let stopHearing = () => {};

  peer.ondatachannel = ({ channel }) => {
    events = channel;
  };
  peer.ontrack = ({ track }) => {
    const sink = new peers.nonstandard.RTCAudioSink(track);
    sink.ondata = ({ samples, sampleRate }) => listener.stdin.write(slowDown(samples, sampleRate));
    stopHearing = () => sink.stop();
  };
  createInterface({ input: listener.stdout }).on('line', (line) => {
    // Sentences heard while the channel isn't open are dropped, not queued.
    if (events?.readyState !== 'open') return;
    const type = 'conversation.item.input_audio_transcription.completed';
    events.send(JSON.stringify({ type: 'input_audio_buffer.speech_started' }));
    events.send(JSON.stringify({ type, transcript: parseTranscribedLine(line).text }));
  });
  const hangUp = () => {
    stopHearing();
    listener.kill();
    peer.close();
  };
  peer.onconnectionstatechange = () => {
    if (peer.connectionState === 'failed' || peer.connectionState === 'disconnected') hangUp();
  };

  await peer.setRemoteDescription({ type: 'offer', sdp: offer });
  await peer.setLocalDescription(await peer.createAnswer());
  // The answer is handed over once, as a whole, so it should already contain the network
  // candidates. After `GATHERING_MS`, it goes out with those found so far.
  await new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, GATHERING_MS);
    peer.onicegatheringstatechange = () => {
      if (peer.iceGatheringState !== 'complete') return;
      clearTimeout(timer);
      resolve();
    };
    // Gathering may have finished before the handler was set, and then no further event would
    // come.
    if (peer.iceGatheringState === 'complete') resolve();
  });
  return { answer: peer.localDescription?.sdp ?? '', hangUp };
}
