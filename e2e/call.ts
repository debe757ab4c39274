import { execFileSync, spawn } from 'node:child_process';
import { mkdtempSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { startVirtualSound } from '../scripts/virtualSound.mjs';

const MOST_ATTEMPTS = 6;

function speak(text: string): string {
  const file = join(mkdtempSync(join(tmpdir(), 'voice-')), 'voice.wav');
  execFileSync('flite', ['-voice', 'slt', '-t', text, '-o', file]);
  return file;
}

export async function newSoundCard(): Promise<Record<string, string>> {
  const { env, stop } = await startVirtualSound();
  onTestFinished(stop);
  return env;
}

/**
 * Simulates a call in another browser. The call uses the microphone, and plays the text `others` repeatedly as the
 * voice of the other person.
 */
export async function startCall(card: Record<string, string>, others: string) {
  const voice = readFileSync(speak(others));
  const server = createServer((request, response) => {
    const isPage = request.url === '/';
    response.setHeader('content-type', isPage ? 'text/html' : 'audio/wav').end(isPage ? '<title>Call</title>' : voice);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const env = { ...process.env, ...card } as Record<string, string>;
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium',
    env,
    ignoreDefaultArgs: ['--mute-audio'],
    args: ['--no-sandbox', '--use-fake-ui-for-media-stream', '--autoplay-policy=no-user-gesture-required'],
  });
  const hangUp = async () => {
    await browser.close();
    server.close();
  };
  onTestFinished(hangUp);
  const page = await browser.newPage();
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
  await page.evaluate(async () => {
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
    const voice = new Audio('/voice.wav');
    // Keeps the sound output open between two repetitions, as in a real call.
    const line = new AudioContext();
    line.createMediaElementSource(voice).connect(line.destination);
    // The pause between two repetitions lets the speech recognition finish the sentence.
    voice.onended = () => setTimeout(() => voice.play(), 3000);
    Object.assign(window, { microphone, voice });
    await voice.play();
  });
  /**
   * Stops using the microphone, as call pages do when the user mutes themselves. The other person's voice continues.
   */
  const mute = () =>
    page.evaluate(() => {
      const { microphone } = window as unknown as { microphone: MediaStream };
      for (const track of microphone.getTracks()) track.stop();
    });
  return { hangUp, mute };
}

/** Speaks the text repeatedly until `check` succeeds, because a busy machine can lose some of the sound. */
export async function sayUntil(card: Record<string, string>, text: string, check: () => Promise<void>): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    await say(card, text);
    try {
      await check();
      return;
    } catch (failure) {
      if (attempt === MOST_ATTEMPTS) throw failure;
    }
  }
}

/** Speaks into the virtual microphone. Resolves after the last word. */
export function say(card: Record<string, string>, text: string): Promise<void> {
  const voice = spawn('paplay', ['-d', 'room', speak(text)], { env: { ...process.env, ...card }, stdio: 'ignore' });
  return new Promise((resolve) => voice.once('exit', () => resolve()));
}
