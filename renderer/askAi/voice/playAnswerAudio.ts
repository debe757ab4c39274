import { log } from '../../foundation/log/log';

const mediaTypes = new Map([
  ['mp3', 'audio/mpeg'],
  ['opus', 'audio/ogg'],
  ['aac', 'audio/aac'],
  ['flac', 'audio/flac'],
  ['wav', 'audio/wav'],
]);

/**
 * Plays a spoken answer. Calls `onEnd` when it ends or fails. Returns a function that stops it without calling `onEnd`.
 */
export function playAnswerAudio(base64: string, format: string, onEnd: () => void): () => void {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  const address = URL.createObjectURL(new Blob([bytes], { type: mediaTypes.get(format) ?? 'audio/mpeg' }));
  const audio = new Audio(address);
  let isOver = false;
  const stop = () => {
    isOver = true;
    audio.pause();
    URL.revokeObjectURL(address);
  };
  const finish = () => {
    if (isOver) return;
    stop();
    onEnd();
  };
  audio.onended = finish;
  audio.onerror = finish;
  audio.play().catch((failure) => {
    if (!isOver) log.warn('[ai/askAiVoice]', 'audio play failed', failure);
    finish();
  });
  return stop;
}
