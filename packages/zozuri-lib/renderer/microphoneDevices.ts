import type { CaptureSettings } from './captureSettings';

const inputs = (devices: readonly MediaDeviceInfo[]) => devices.filter(({ kind }) => kind === 'audioinput');

/** Remembers which microphone to use, and reports the available ones to the host. */
export function createMicrophoneDevices({ send, log, devicesChannel }: CaptureSettings) {
  /** ID of the preferred microphone. Null for the system's default. */
  let preferred: string | null = null;
  /**
   * ID of the stored microphone, if the browser no longer knows it. The host process then deletes it from the settings.
   */
  let expired: string | null = null;
  /**
   * True when the preferred microphone was available before, or was chosen by the user. If it is then missing, an error
   * is reported instead of using the default microphone.
   */
  let isConfirmed = false;

  /** Sets the microphone that the host has stored. Called when a capture starts. */
  function prefer(deviceId: string): void {
    preferred = deviceId;
    isConfirmed = false;
  }

  /** Sets the microphone that the user has chosen. Returns true when it differs from the previous one. */
  function choose(deviceId: string | null): boolean {
    if (deviceId === preferred) return false;
    preferred = deviceId;
    isConfirmed = deviceId !== null;
    expired = null;
    log.info(`[zozuri mic] device selection changed → ${deviceId ?? 'system default'}`);
    return true;
  }

  async function isPresent(deviceId: string): Promise<boolean | null> {
    try {
      return inputs(await navigator.mediaDevices.enumerateDevices()).some((device) => device.deviceId === deviceId);
    } catch {
      return null;
    }
  }

  /** Returns the audio constraint for `getUserMedia`. */
  async function audioConstraint(): Promise<MediaTrackConstraints | true> {
    const wanted = preferred;
    if (wanted === null) return true;
    const present = await isPresent(wanted);
    if (present) isConfirmed = true;
    if (present === false && !isConfirmed) {
      log.info(
        '[zozuri mic] stored input device is no longer known to this profile — starting on the system default and clearing it',
      );
      expired = wanted;
      preferred = null;
      return true;
    }
    if (present === false)
      log.info(
        '[zozuri mic] chosen input device is not currently present — keeping the selection so the failure is visible',
      );
    return { deviceId: { exact: wanted } };
  }

  async function report(activeLabel: string): Promise<void> {
    try {
      const all = await navigator.mediaDevices.enumerateDevices();
      const devices = inputs(all).map(({ deviceId, label }) => ({ deviceId, label: label || 'Microphone' }));
      const outputs = all.filter(({ kind }) => kind === 'audiooutput');
      const output = outputs.find(({ deviceId }) => deviceId === 'default') ?? outputs[0];
      const isLive = preferred === null || devices.some(({ deviceId }) => deviceId === preferred);
      const selection = preferred === null ? 'absent' : isLive ? 'live' : 'stale';
      log.info(`[zozuri mic] ${devices.length} input devices, selection ${selection}`);
      send(devicesChannel, {
        devices,
        selectedDeviceId: isLive ? preferred : null,
        expiredDeviceId: expired ?? (isLive ? null : preferred),
        activeLabel,
        outputLabel: output?.label ?? '',
      });
    } catch (failure) {
      log.error('[zozuri mic] listing the devices failed:', failure);
    }
  }

  return { prefer, choose, audioConstraint, report };
}
