import { nativeTheme } from '../../app/nativeTheme';
import type { DevToolsSession } from '../chromium/DevToolsConnection';

/** A page sees the colours that the host has chosen, or that the desktop prefers. */
export function followTheme(page: DevToolsSession): void {
  const tell = () => {
    const value = nativeTheme.shouldUseDarkColors ? 'dark' : 'light';
    page.tell('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });
  };
  tell();
  nativeTheme.on('updated', tell);
  page.once('disconnected', () => nativeTheme.off('updated', tell));
}
