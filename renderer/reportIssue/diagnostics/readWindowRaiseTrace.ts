import { redactSecrets } from '../../../common/redactSecrets';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { stringField } from '../reportHelpers';
import { askHost } from './askHost';

/**
 * Returns a log of what has recently brought the window to the front. Helps with reports about a window that opens by
 * itself.
 */
export async function readWindowRaiseTrace(): Promise<File | null> {
  if (!isDesktopBuild) return null;
  const failure = 'could not collect the window-raise trace';
  const response = await askHost('get-window-raise-trace', undefined, 'collectLogBundle', failure);
  const text = stringField(response, 'text');
  return text ? new File([redactSecrets(text)], 'window-raise-trace.txt', { type: 'text/plain' }) : null;
}
