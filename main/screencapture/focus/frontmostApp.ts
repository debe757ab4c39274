import { execFile } from 'node:child_process';

const TOOL = '/usr/bin/lsappinfo';
const options = { encoding: 'utf8', timeout: 300, windowsHide: true } as const;

const ask = (...words: string[]) =>
  new Promise<string>((resolve, reject) => {
    execFile(TOOL, words, options, (error, output) => (error ? reject(error) : resolve(output.trim())));
  });

/** Returns the process of the program in front. Null when that is unknown, as on all systems but macOS. */
export async function frontmostApp(): Promise<{ pid: number } | null> {
  if (process.platform !== 'darwin') return null;
  try {
    const front = await ask('front');
    if (!front) return null;
    const [, digits] = /"pid"\s*=\s*(\d+)/.exec(await ask('info', '-only', 'pid', front)) ?? [];
    const pid = Number(digits);
    return pid > 0 ? { pid } : null;
  } catch {
    return null;
  }
}

/** True when this app is in front. On systems that don't provide this information, `fallback` decides. */
export async function frontmostIsSelf(fallback: () => boolean): Promise<boolean> {
  const front = await frontmostApp();
  return front ? front.pid === process.pid : fallback();
}
