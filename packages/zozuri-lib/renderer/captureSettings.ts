import { zozuriChannels } from '../../../common/zozuri/zozuriChannels';

type Listener = (event: unknown, payload?: unknown) => void;

export interface ZozuriRendererOptions {
  send: (channel: string, payload?: unknown) => void;
  on: (channel: string, listener: Listener) => void;
  /** Removes a listener. Without this function, `uninstall` can't remove the listeners. */
  off?: (channel: string, listener: Listener) => void;
  /** Sends a request to the host process. Without this function, only the microphone can be recorded. */
  invoke?: (channel: string) => Promise<unknown>;
  log?: { info: (...values: unknown[]) => void; error: (...values: unknown[]) => void };
  /** Number of samples per second that the host expects. */
  sampleRate?: number;
  audioChunkChannel?: string;
  systemAudioChunkChannel?: string;
  startCaptureChannel?: string;
  stopCaptureChannel?: string;
  silentNotifyChannel?: string;
  levelChannel?: string;
  devicesChannel?: string;
  selectDeviceChannel?: string;
  requestDevicesChannel?: string;
  enableLoopback?: boolean;
  /**
   * Address of the script that records audio on a separate thread. Used when the message that starts a capture contains
   * no address.
   */
  workletModuleUrl?: string | null;
  /** Called when the microphone couldn't be opened. */
  onError?: (failure: unknown) => void;
}

export type CaptureSettings = Required<Omit<ZozuriRendererOptions, 'off' | 'invoke'>> &
  Pick<ZozuriRendererOptions, 'off' | 'invoke'>;

export function captureSettings(options: ZozuriRendererOptions): CaptureSettings {
  for (const name of ['send', 'on'] as const)
    if (typeof options?.[name] !== 'function') throw new Error(`installZozuriRenderer: "${name}" is missing`);
  const nothing = () => {};
  return {
    log: { info: nothing, error: nothing },
    sampleRate: 16_000,
    audioChunkChannel: zozuriChannels.microphoneAudio,
    systemAudioChunkChannel: zozuriChannels.systemAudio,
    startCaptureChannel: zozuriChannels.startPageAudio,
    stopCaptureChannel: zozuriChannels.stopPageAudio,
    silentNotifyChannel: zozuriChannels.microphoneSilent,
    levelChannel: zozuriChannels.microphoneLevel,
    devicesChannel: zozuriChannels.microphoneDevices,
    selectDeviceChannel: zozuriChannels.selectMicrophone,
    requestDevicesChannel: zozuriChannels.requestMicrophoneDevices,
    enableLoopback: true,
    workletModuleUrl: null,
    onError: nothing,
    ...options,
  };
}
