/*
 * Runs the client's two speech recognition engines, the local and the online one, against the mock
 * server with real synthetic speech. `speak` creates the two recordings once before the tests, and
 * `expectUnderstood` feeds them to either engine and checks the collected events. It needs the
 * programs `flite` and `ffmpeg` on the machine.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeAll, expect, test, vi } from 'vitest';
import type { SoundSource, TranscriptEvent } from '../../common/zozuri/zozuriRecords';
import { createCloudEngine } from '../../packages/zozuri-lib/main/engines/cloud/createCloudEngine';
import { createWhisperEngine } from '../../packages/zozuri-lib/main/engines/createWhisperEngine';
import { createModelManager } from '../../packages/zozuri-lib/main/models/createModelManager';
import { signInTo } from '../testing/tenantClient';
import { tenantForTests } from '../testing/tenantForTests';

const tenant = tenantForTests();
const folder = mkdtempSync(join(tmpdir(), 'speech-'));
const silentLog = { info: vi.fn(), warn: vi.fn(), error: vi.fn() };

/** Returns audio with a second of silence, followed by the spoken text. */
function speak(text: string): Buffer {
  const file = join(folder, 'said.wav');
  execFileSync('flite', ['-voice', 'slt', '-t', text, '-o', file]);
  // Raw mono sound with 16,000 samples per second and two bytes per sample. One second therefore
  // takes 32,000 bytes, which is the length of the silence below.
  const format = ['-ac', '1', '-ar', '16000', '-f', 's16le', '-'];
  return Buffer.concat([Buffer.alloc(32_000), execFileSync('ffmpeg', ['-v', 'error', '-i', file, ...format])]);
}

let said: Record<SoundSource, Buffer>;
beforeAll(() => {
  said = {
    mic: speak('Good morning everybody. We have to decide about the budget for the new office.'),
    system: speak('The customers want to pay less money.'),
  };
});

/**
 * The methods that both engines share, so that one check fits both.
 */
interface Engine {
  feedAudio(source: SoundSource, audio: Uint8Array): boolean;
  flush(): void;
  stop(): unknown;
}

/**
 * Plays one text into the microphone and another one as system sound, at the same time. Expects correct transcripts of
 * both, and also partial results.
 */
async function expectUnderstood(engine: Engine, heard: TranscriptEvent[]): Promise<void> {
  // Each step feeds 3200 bytes, a tenth of a second, from both sources in turn. The microphone's
  // text sets the length, so it must be the longer one. After the end of the other text,
  // `subarray` returns empty pieces.
  for (let place = 0; place < said.mic.length; place += 3200) {
    engine.feedAudio('mic', said.mic.subarray(place, place + 3200));
    engine.feedAudio('system', said.system.subarray(place, place + 3200));
  }
  engine.flush();
  const finals = (source: SoundSource) =>
    heard.flatMap((event) => (!event.gap && event.isFinal && event.source === source ? [event.text] : [])).join(' ');
  // Transcripts arrive some time after the sound, so the check repeats until both texts are
  // complete or a minute has passed. For the microphone only the end of the text has to match, but
  // for the system all of it.
  await vi.waitFor(() => {
    expect(finals('mic')).toMatch(/decide about the budget for the new office\.$/);
    expect(finals('system')).toBe('The customers want to pay less money.');
  }, 60_000);
  expect(heard.some((event) => !event.gap && !event.isFinal)).toBe(true);
  await engine.stop();
}

test('the local speech recognition downloads its model and transcribes two people who speak at once', async () => {
  const manager = createModelManager({
    modelsDir: join(folder, 'models'),
    appVersion: '1.0.0',
    manifestUrl: tenant.speechModels.ZOZURI_WHISPER_MANIFEST_URL,
    publicKeyPem: tenant.speechModels.ZOZURI_WHISPER_PUBLIC_KEY_PEM,
    // Keeps the result independent of how full the machine's disk is.
    readFreeSpace: async () => Number.POSITIVE_INFINITY,
  });
  const { path } = await manager.ensureModel();
  const heard: TranscriptEvent[] = [];
  const engine = createWhisperEngine({ log: silentLog, onTranscript: (event) => heard.push(event) });
  await engine.start({ sidecarPath: join(process.cwd(), 'native-agent/linux/whisper-sidecar'), modelPath: path });
  await expectUnderstood(engine, heard);
});

test('the online speech recognition transcribes two people who speak at once, and rejects a ticket that was already used', async () => {
  const send = await signInTo(tenant);
  const { body } = await send('POST /api/v1/ai_notepad/transcription/tickets', { session_id: 'one' });
  const relayUrl = `${tenant.address.replace('https', 'wss')}/api/v1/ai_notepad/transcription/stream`;
  const heard: TranscriptEvent[] = [];
  // Starting the speech recognition can take long on a busy machine.
  const wait = { connectTimeoutMs: 60_000 };
  const engine = createCloudEngine({ log: silentLog, onTranscript: (event) => heard.push(event), ...wait });
  await engine.start({ relayUrl, ticket: body.ticket });
  await expectUnderstood(engine, heard);
  // The connection was never interrupted, so no part of the sound may be reported as lost.
  expect(heard.some((event) => event.gap)).toBe(false);
  // The relay deleted the ticket at the first connection, so it now answers with 401 before any
  // WebSocket opens.
  await expect(engine.start({ relayUrl, ticket: body.ticket })).rejects.toThrow('401');
});
