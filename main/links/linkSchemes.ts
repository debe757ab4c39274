import { app } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

/** The schemes whose links the application opens. */
export const LINK_SCHEMES: readonly string[] = ['zazizivirudivova'];

export function registerLinkSchemes(): void {
  for (const scheme of LINK_SCHEMES) {
    try {
      const wasDefault = app.isDefaultProtocolClient(scheme);
      const setAsDefault = app.setAsDefaultProtocolClient(scheme);
      const isDefaultNow = app.isDefaultProtocolClient(scheme);
      hostLog.info(
        `[deep-link] scheme=${scheme} wasDefault=${wasDefault} setAsDefault=${setAsDefault} isDefaultNow=${isDefaultNow}`,
      );
    } catch (error) {
      hostLog.error(`[deep-link] registering ${scheme} failed: ${stackOf(error)}`);
    }
  }
}
