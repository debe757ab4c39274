import { platform } from '../foundation/platform/platform';

export function homeSubfolder(name: string): string {
  const home = platform.paths.homedir();
  return home ? platform.paths.join(home, name) : '';
}
