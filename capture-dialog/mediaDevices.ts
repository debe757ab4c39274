/*
 * Lists the cameras and microphones for the capture dialog. The hook asks the browser once, after
 * the first render, and a device that is plugged in later doesn't appear until the component is
 * mounted again.
 */
import { useEffect, useState } from 'react';
import { translator } from '../renderer/foundation/text/translator';
import type { Device } from './videoSettings';

interface Devices {
  cameras: Device[];
  microphones: Device[];
}

const none: Devices = { cameras: [], microphones: [] };

function toDevice({ deviceId, label, kind }: MediaDeviceInfo): Device {
  const name = translator.__(kind === 'videoinput' ? 'capture_dialog_camera' : 'capture_dialog_microphone');
  // Browsers leave the label empty until the user has granted access to such devices. An ID of
  // `abcdef12` then gives the translated word for the kind, followed by `abcde…`.
  return { id: deviceId, label: label || `${name} ${deviceId.slice(0, 5)}…` };
}

async function listDevices(): Promise<Devices> {
  const all = await navigator.mediaDevices.enumerateDevices();
  const of = (kind: MediaDeviceKind) => all.filter((device) => device.kind === kind).map(toDevice);
  return { cameras: of('videoinput'), microphones: of('audioinput') };
}

/** Returns the connected cameras and microphones. Null until they are known. */
export function useMediaDevices(): Devices | null {
  const [devices, setDevices] = useState<Devices | null>(null);
  useEffect(() => {
    listDevices().then(setDevices, (error) => {
      console.error('[capture-dialog] enumerateDevices failed', error);
      // Empty lists rather than null, so that a failure counts as no devices and not as still
      // loading.
      setDevices(none);
    });
  }, []);
  return devices;
}
