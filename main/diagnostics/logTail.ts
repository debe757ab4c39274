import { open, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { hostLog } from '../hostLog';

/** Returns the end of a file as text, starting with a whole line. */
async function readFileTail(path: string, bytes: number): Promise<string> {
  const file = await open(path, 'r');
  try {
    const { size } = await file.stat();
    const length = Math.min(size, bytes);
    const { buffer } = await file.read(Buffer.alloc(length), 0, length, size - length);
    if (size <= bytes) return buffer.toString('utf8');
    return buffer.subarray(buffer.indexOf('\n') + 1).toString('utf8');
  } finally {
    await file.close();
  }
}

const exists = (path: string) =>
  stat(path).then(
    () => true,
    () => false,
  );

async function previousTail(current: string, tail: string, cap: number): Promise<string> {
  const previous = current.replace(/\.log$/, '.old.log');
  const separator = `\n===== end of previous log (${basename(previous)}) =====\n`;
  const room = cap - Buffer.byteLength(tail) - Buffer.byteLength(separator);
  if (room <= 0 || previous === current || !(await exists(previous))) return '';
  const text = await readFileTail(previous, room);
  return text && text + separator;
}

/** Returns the newest lines of the log. If `cap` allows it, the end of the previous log file is included. */
export async function logTail(cap: number): Promise<{ filename: string; text: string }> {
  const current = hostLog.filePath();
  if (!current) return { filename: '', text: '' };
  const tail = await readFileTail(current, cap);
  return { filename: basename(current), text: (await previousTail(current, tail, cap)) + tail };
}
