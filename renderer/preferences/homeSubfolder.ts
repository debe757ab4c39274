import { platform } from '../foundation/platform/platform';

export function homeSubfolder(name: string): string {
  const home = platform.paths.homedir();
  // `paths.join` would block the page, because it is a synchronous request to the host.
  return home && `${home}${platform.env.isWindows ? '\\' : '/'}${name}`;
}
