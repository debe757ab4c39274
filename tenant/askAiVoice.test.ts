/*
 * Plays synthetic speech into `transcribeCaller` over a real WebRTC connection and waits for the
 * recognized words. The test takes the part of the caller: it makes the offer, accepts the answer,
 * and then sends a frame of sound every 10 ms. It needs the programs `flite` and `ffmpeg`, and is
 * skipped without the WebRTC package.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { hasPeerPackage, loadPeerPackage } from './askAi/voice/peerPackage';
import { transcribeCaller } from './askAi/voice/transcribeCaller';

const RATE = 48_000;
/**
 * The samples in 10 ms of sound: 480.
 */
const FRAME = RATE / 100;
const WAV_HEADER_BYTES = 44;

interface SoundSource {
  createTrack(): MediaStreamTrack;
  onData(sound: object): void;
}

/** Returns the text as speech, followed by silence. */
function say(text: string): Int16Array {
  const [spoken, path] = ['spoken', 'slow'].map((name) => join(tmpdir(), `${name}-${process.pid}.wav`)) as [
    string,
    string,
  ];
  execFileSync('flite', ['-voice', 'slt', '-t', text, '-o', spoken]);
  execFileSync('ffmpeg', [
    '-v',
    'error',
    '-y',
    '-i',
    spoken,
    '-af',
    'apad=pad_dur=3',
    '-ar',
    `${RATE}`,
    '-bitexact',
    path,
  ]);
  const bytes = readFileSync(path).subarray(WAV_HEADER_BYTES);
  // `subarray` is only a view that starts behind the header. Copying it gives a buffer that begins
  // with the first sample, as the `Int16Array` needs.
  return new Int16Array(Uint8Array.from(bytes).buffer, 0, Math.floor(bytes.length / 2));
}

test.skipIf(!hasPeerPackage())('a user who talks to the assistant gets a transcript of their speech', async () => {
  const { RTCPeerConnection: Peer, nonstandard } = loadPeerPackage();
  const { RTCAudioSource: Source } = nonstandard as never as { RTCAudioSource: new () => SoundSource };
  const [caller, source] = [new Peer(), new Source()];
  // Track and data channel are created before the offer, so that the offer announces both.
  caller.addTrack(source.createTrack());
  const heard: string[] = [];
  // Events that only report the start of speech have no transcript and add an empty text.
  caller.createDataChannel('oai-events').onmessage = ({ data }) => heard.push(JSON.parse(data).transcript ?? '');
  await caller.setLocalDescription(await caller.createOffer());
  // The offer is passed on just once, so it has to wait for all network candidates.
  await expect.poll(() => caller.iceGatheringState).toBe('complete');
  const { answer, hangUp } = await transcribeCaller(caller.localDescription?.sdp ?? '');
  await caller.setRemoteDescription({ type: 'answer', sdp: answer });
  await expect.poll(() => caller.connectionState, { timeout: 10_000 }).toBe('connected');

  const samples = say('We have to decide about the budget for the new office.');
  let at = 0;
  // The sentence is repeated until it is recognized, because audio can get lost on a busy machine.
  const speaking = setInterval(() => {
    const frame = samples.slice(at, at + FRAME);
    // Starts over when the next frame wouldn't be full, because `onData` is told that each has
    // `FRAME` samples. With 1000 samples, the frames start at 0, 480 and 0 again, and the last 40
    // samples are never played.
    at = at + 2 * FRAME > samples.length ? 0 : at + FRAME;
    source.onData({ samples: frame, sampleRate: RATE, bitsPerSample: 16, channelCount: 1, numberOfFrames: FRAME });
  }, 10);
  await expect.poll(() => heard.join(' '), { timeout: 60_000 }).toMatch(/budget/i);
  clearInterval(speaking);
  hangUp();
  caller.close();
});
