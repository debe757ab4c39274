import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

interface Options {
  platform?: NodeJS.Platform;
  arch?: string;
}

/** Where the native helper programs lie; null for one that isn't there. Each call looks anew. */
export function getSidecarPaths({ platform = process.platform, arch = process.arch }: Options = {}): {
  ffmpegTrim: string | null;
} {
  const find = (name: string) => candidates(name, platform, arch).find((path) => existsSync(path)) ?? null;
  return { ffmpegTrim: find(platform === 'win32' ? 'ffmpeg-trim.exe' : 'ffmpeg-trim') };
}

/** The installed application's own folder comes before those of a development build, which may name the processor. */
function candidates(name: string, platform: NodeJS.Platform, arch: string): string[] {
  const program = dirname(process.execPath);
  const packaged = join(platform === 'darwin' ? dirname(program) : program, 'software');
  const hostFolder = dirname(fileURLToPath(import.meta.url));
  const built = [dirname(dirname(hostFolder)), process.cwd()].map((folder) => join(folder, 'native-agent', 'dist'));
  const names = platform === 'win32' ? [name] : [name, `${name}-${arch === 'arm64' ? 'arm64' : 'amd64'}`];
  return [join(packaged, name), ...built.flatMap((folder) => names.map((each) => join(folder, each)))];
}
