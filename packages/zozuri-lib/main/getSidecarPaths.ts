import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { app } from 'electron';

interface Options {
  platform?: NodeJS.Platform;
  arch?: string;
  isPackaged?: boolean;
  /** Folder that is searched first for the helper programs. */
  distDir?: string;
  /** True to ignore the helper programs of an installed app. */
  _skipPackaged?: boolean;
}

/** File name of each helper program, keyed by system. Null when the system doesn't need the program. */
const programs = {
  callSignalAgent: { win32: 'call-signal-agent.exe', darwin: 'call-signal-agent', linux: 'call-signal-agent' },
  audioTap: { win32: 'windows-audio-helper.exe', darwin: 'audio-tap', linux: 'audio-tap' },
  micTap: { win32: null, darwin: 'mic-tap', linux: null },
  micProbe: { win32: null, darwin: 'mic-probe', linux: null },
  windowsAudioHelper: { win32: 'windows-audio-helper.exe', darwin: null, linux: null },
  whisperSidecar: { win32: 'whisper-sidecar.exe', darwin: 'whisper-sidecar', linux: 'whisper-sidecar' },
  ffmpegTrim: { win32: 'ffmpeg-trim.exe', darwin: 'ffmpeg-trim', linux: 'ffmpeg-trim' },
};

type Sidecar = keyof typeof programs;
export interface SidecarPaths extends Record<Sidecar, string | null> {
  platform: NodeJS.Platform;
  arch: string;
  /** Returns the path of a helper program for the processor type `arch`. Ignores the programs of an installed app. */
  resolveForBuild: (name: string) => string | null;
}

const firstThere = (paths: readonly string[]): string | null => paths.find((path) => existsSync(path)) ?? null;

/** Returns the paths of the native helper programs, or null for missing programs. Searches the disk at every call. */
export function getSidecarPaths({
  platform = process.platform,
  arch = process.arch,
  isPackaged = app.isPackaged,
  distDir,
  _skipPackaged: isInstalledSkipped = false,
}: Options = {}): SidecarPaths {
  const system = platform === 'win32' || platform === 'darwin' ? platform : 'linux';
  const program = dirname(process.execPath);
  const installed = join(system === 'darwin' ? dirname(program) : program, 'software');
  const tagged = (name: string) => `${name}-${arch === 'arm64' ? 'arm64' : 'amd64'}`;
  const namesOf = (name: string) => (system === 'win32' ? [name] : [name, tagged(name)]);
  const built = isPackaged ? [] : builtFolders();
  const given = distDir ? [distDir] : [];
  const find = (name: string | null) => {
    if (!name) return null;
    const inFolder = (folder: string) => namesOf(name).map((each) => join(folder, each));
    const ready = isInstalledSkipped ? [] : [join(installed, name)];
    return firstThere([...given.flatMap(inFolder), ...ready, ...built.flatMap(inFolder)]);
  };
  const found = Object.entries(programs).map(([sidecar, names]) => [sidecar, find(names[system])]);
  return {
    ...(Object.fromEntries(found) as Record<Sidecar, string | null>),
    platform,
    arch,
    resolveForBuild: (name) =>
      firstThere([tagged(name), name].flatMap((each) => [...given, ...built].map((folder) => join(folder, each)))),
  };
}

/**
 * Returns the folders with programs that were built during development. An installed app must not use them, because its
 * working directory can be any folder, for example Downloads.
 */
function builtFolders(): string[] {
  const hostFolder = dirname(fileURLToPath(import.meta.url));
  return [dirname(dirname(hostFolder)), process.cwd()].map((folder) => join(folder, 'native-agent', 'dist'));
}
