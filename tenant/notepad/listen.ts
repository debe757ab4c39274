import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';

/** Prints a JSON line for each recognized sentence: its start and end in milliseconds, and the words. */
const LISTENER = `
import json, os, sys
from pocketsphinx import Decoder
config = Decoder.default_config()
models = '/usr/share/pocketsphinx/model/en-us'
config.set_string('-hmm', models + '/en-us')
config.set_string('-lm', models + '/en-us.lm.bin')
config.set_string('-dict', models + '/cmudict-en-us.dict')
config.set_string('-logfn', '/dev/null')
decoder = Decoder(config)
speaking = False
read = 0
began = 0
decoder.start_utt()
def end():
    decoder.end_utt()
    found = decoder.hyp()
    if found and found.hypstr.strip():
        print(json.dumps([began, read // 32, found.hypstr]), flush=True)
while True:
    chunk = sys.stdin.buffer.read(3200)
    if not chunk:
        break
    read += len(chunk)
    decoder.process_raw(chunk, False, False)
    now = decoder.get_in_speech()
    if now and not speaking:
        began = max(read // 32 - 300, 0)
    if speaking and not now:
        end()
        decoder.start_utt()
    speaking = now
end()
# Skips Python's normal exit, because the package would then print a text that is not JSON.
os._exit(0)
`;

export interface TranscribedLine {
  startMs: number;
  endMs: number;
  text: string;
}

/** Adds a capital letter and a full stop, because the speech recognition returns words without them. */
const asSentence = (words: string) => `${words.charAt(0).toUpperCase()}${words.slice(1).replace(/\bi\b/g, 'I')}.`;

/** Starts a speech recognition process. It reads 16 kHz audio and prints a line for each sentence. */
export function startListener() {
  // Uses Debian's own Python, because other installed versions don't have the speech recognition package.
  const listener = spawn('/usr/bin/python3', ['-c', LISTENER], { stdio: ['pipe', 'pipe', 'ignore'] });
  // Ignores write errors, because the speech recognition process can end before it has read all audio.
  listener.stdin.on('error', () => {});
  return listener;
}

export function parseTranscribedLine(line: string): TranscribedLine {
  const [startMs, endMs, words] = JSON.parse(line) as [number, number, string];
  return { startMs, endMs, text: asSentence(words) };
}

/** Transcribes English speech in an audio file. Returns an empty list when speech recognition isn't installed. */
export async function listen(path: string): Promise<TranscribedLine[]> {
  const sound = spawn('ffmpeg', ['-v', 'error', '-i', path, '-ac', '1', '-ar', '16000', '-f', 's16le', '-'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const listener = startListener();
  const failures = [sound, listener].map((program) => once(program, 'error').then(() => null));
  sound.stdout.pipe(listener.stdin);
  const heard: TranscribedLine[] = [];
  const reading = (async () => {
    for await (const line of createInterface({ input: listener.stdout })) heard.push(parseTranscribedLine(line));
    return heard;
  })();
  return (await Promise.race([reading, ...failures])) ?? [];
}
