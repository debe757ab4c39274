/*
 * Lets a window's page ask whether the theme is dark and follow later changes.
 */
import type { EventChannel, RequestChannel } from '../../common/ipcChannels';
import { exposeSideBridge } from '../exposeSideBridge';
import { invokeHost } from '../invokeHost';
import { listen } from './listen';

/**
 * The type checks the name at compile time, because `invokeHost` accepts any string.
 */
const isDarkChannel: RequestChannel = 'theme:is-dark';
const changedChannel: EventChannel = 'theme:changed';

export function exposeAppTheme(): void {
  exposeSideBridge('appTheme', {
    isDark: () => invokeHost(isDarkChannel),
    onChanged: (handler) => listen(changedChannel, (dark) => handler(Boolean(dark))),
  });
}
