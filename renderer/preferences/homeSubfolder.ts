import { platform } from '../foundation/platform/platform';

export function homeSubfolder(name: string): string {
  const home = platform.paths.homedir();
  // Not `paths.join`, which has the page wait for the host.
  return home && `${home}${platform.env.isWindows ? '\\' : '/'}${name}`;
}
