import { nativeTheme } from '../../app/nativeTheme';
import type { DevToolsSession } from '../chromium/DevToolsConnection';

/**
 * Gives the page the colour scheme that the host has chosen. If the host hasn't chosen any, the page gets that of the
 * desktop.
 */
export function followTheme(page: DevToolsSession): void {
  const tell = () => {
    const value = nativeTheme.shouldUseDarkColors ? 'dark' : 'light';
    page.tell('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });
  };
  tell();
  nativeTheme.on('updated', tell);
  page.once('disconnected', () => nativeTheme.off('updated', tell));
}
