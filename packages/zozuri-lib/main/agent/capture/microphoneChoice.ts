/*
 * Relays microphone levels, device lists and choices between the main page and the panel, and
 * keeps the chosen device id in the settings. The settings are the source for `preferred`, while
 * the last device list is held in memory to answer the panel quickly.
 */
import { isPlainObject } from '../../../../../common/isRecord';
import { messageOf } from '../../../../../common/messageOf';
import { zozuriChannels as channels } from '../../../../../common/zozuri/zozuriChannels';
import { readZozuriSettings, writeZozuriSettings } from '../../zozuriSettings';
import type { ManagerContext } from '../managerContext';

/**
 * Stores the microphone that the user chooses in the panel. The microphones themselves are listed and opened by the
 * main page.
 */
export function createMicrophoneChoice(context: ManagerContext) {
  const { log, listen, settingsPath } = context;
  /** The available microphones, as last reported by the main page. */
  let devices: unknown = null;

  const preferred = () => readZozuriSettings(settingsPath()).preferredMicDeviceId;

  function keep(deviceId: string | null): void {
    try {
      // Read again right before writing, so the other settings keep their current values.
      const settings = readZozuriSettings(settingsPath());
      writeZozuriSettings(settingsPath(), { ...settings, preferredMicDeviceId: deviceId });
    } catch (error) {
      log('warn', `[zozuri] could not persist mic device: ${messageOf(error)}`);
    }
  }

  listen(channels.microphoneLevel, (_event, level) => context.surface.sendMicLevel(level));
  listen(channels.microphoneDevices, (_event, list) => {
    devices = list;
    const expired = isPlainObject(list) ? list.expiredDeviceId : null;
    // Clears the choice just when the expired device is the stored one. If `b` is stored and `a`
    // has expired, `b` stays.
    if (typeof expired === 'string' && expired && expired === preferred()) {
      log('log', '[zozuri] stored mic device no longer exists — clearing it');
      keep(null);
    }
    context.surface.sendMicDevices(list);
  });
  listen(channels.panelSelectMicrophone, (_event, choice) => {
    const wanted = isPlainObject(choice) ? choice.deviceId : null;
    // An empty or non-string id becomes null, which stands for the system default.
    const deviceId = typeof wanted === 'string' && wanted ? wanted : null;
    log('log', `[zozuri] panel selected mic device: ${deviceId ?? 'system default'}`);
    keep(deviceId);
    context.options.deepgramService?.releaseNativeMic?.();
    context.sendToMain(channels.selectMicrophone, { deviceId });
  });
  listen(channels.panelRequestMicrophones, () => {
    // The panel gets the last known list at once, and a fresh one follows when the page answers.
    if (devices) context.surface.sendMicDevices(devices);
    context.sendToMain(channels.requestMicrophoneDevices);
  });

  return { preferred };
}
