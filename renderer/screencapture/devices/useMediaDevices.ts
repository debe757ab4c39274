/*
 * Provides React components with the connected cameras and microphones. The devices are read when
 * the component mounts and again after each device change, and each successful reading replaces
 * both lists. If a reading fails, the error is logged and the previous lists stay.
 */
import { useEffect, useState } from 'react';
import { log } from '../../foundation/log/log';
import { type MediaRuntime, mediaRuntime } from '../engine/mediaRuntime';

interface MediaDevice {
  deviceId: string;
  label: string;
  kind: MediaDeviceKind;
}

export interface MediaDevices {
  cameras: MediaDevice[];
  microphones: MediaDevice[];
}

function namedDevices(devices: MediaDeviceInfo[], kind: MediaDeviceKind, name: string): MediaDevice[] {
  // Browsers leave `label` empty without permission. A camera with the ID `abcdef12` is then named
  // `Camera abcde...`.
  return devices
    .filter((device) => device.kind === kind)
    .map(({ deviceId, label }) => ({ deviceId, label: label || `${name} ${deviceId.slice(0, 5)}...`, kind }));
}

/** The connected cameras and microphones. Updated when one is connected or removed. */
export function useMediaDevices(media: MediaRuntime = mediaRuntime): MediaDevices {
  const [devices, setDevices] = useState<MediaDevices>({ cameras: [], microphones: [] });
  useEffect(() => {
    let isGone = false;
    const list = async () => {
      try {
        const found = await media.listDevices();
        // The component may have been unmounted, or `media` replaced, while the devices were being
        // read.
        if (isGone) return;
        setDevices({
          cameras: namedDevices(found, 'videoinput', 'Camera'),
          microphones: namedDevices(found, 'audioinput', 'Microphone'),
        });
      } catch (failure) {
        log.error('[screencapture/useMediaDevices]', 'Error enumerating devices:', failure);
      }
    };
    // Subscribes before the first reading, so that a device connected during it isn't missed.
    const unsubscribe = media.onDeviceChange(list);
    void list();
    return () => {
      isGone = true;
      unsubscribe();
    };
  }, [media]);
  return devices;
}
