/*
 * Builds a WAV file from spoken lines: flite speaks each line into a file of its own, then ffmpeg
 * joins these files in order. Nothing runs until `make` is called on the returned blob.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import type { Company } from '../company/Company';
import { type Blob, makeBlob } from '../recorder/blobs';

async function run(program: string, args: string[]): Promise<void> {
  // If the program can't be started, `once` rejects with the error. A program ended by a signal
  // has the code null, which also counts as a failure.
  const [code] = (await once(spawn(program, args, { stdio: 'ignore' }), 'exit')) as [number];
  if (code !== 0) throw new Error(`${program} ended with ${code}.`);
}

const VOICES = ['slt', 'rms', 'awb', 'kal16'];

interface Spoken {
  /** Number of the speaker, which selects the voice. */
  voice: number;
  text: string;
}

/** Returns an audio file in which the lines are spoken. It is created when it is first needed. */
export function speak(company: Company, name: string, lines: readonly Spoken[]): Blob {
  const blob = makeBlob(company, name, 'audio/wav');
  let made: Promise<void> | null = null;
  const make = async () => {
    const parts = lines.map((_, place) => `${blob.path}-${place}.wav`);
    for (const [place, { voice, text }] of lines.entries()) {
      // Voices repeat after the fourth speaker: number 5 gives 5 % 4 = 1, which is `rms`.
      await run('flite', ['-voice', VOICES[voice % VOICES.length] as string, '-t', text, '-o', parts[place] as string]);
    }
    const inputs = parts.flatMap((part) => ['-i', part]);
    // For three parts this is `concat=n=3:v=0:a=1`: three inputs, no video and one audio stream.
    const filter = `concat=n=${parts.length}:v=0:a=1`;
    await run('ffmpeg', [
      '-v',
      'error',
      '-y',
      ...inputs,
      '-filter_complex',
      filter,
      '-ar',
      '16000',
      '-f',
      'wav',
      blob.path,
    ]);
    await Promise.all(parts.map((part) => rm(part, { force: true })));
    blob.hasArrived = true;
  };
  blob.make = () => {
    // Keeps the promise, so callers that come while the file is being made wait for the same work.
    made ??= make();
    return made;
  };
  return blob;
}
