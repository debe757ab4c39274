/*
 * Connects the host's messages to two recordings, one of the microphone and one of the computer's
 * sound. The options are checked and completed first, then both pipelines are created from the
 * same settings, and finally the listeners are registered. Starting and stopping go through the
 * same two functions, whether the host sends a message or the page calls them.
 */
import { captureSettings, type ZozuriRendererOptions } from './captureSettings';
import { createLoopbackPipeline } from './loopbackPipeline';
import { createMicrophonePipeline, type StartMessage } from './microphonePipeline';

interface ZozuriRenderer {
  uninstall: () => void;
  startCapture: (message?: StartMessage) => Promise<void>;
  stopCapture: () => void;
  /**
   * Tells only about the microphone. False while it waits to be reopened, even if the computer's
   * sound is still being recorded.
   */
  isCapturing: () => boolean;
}

/** Lets the host process record a meeting through this page, and start and stop the recording. */
export function installZozuriRenderer(options: ZozuriRendererOptions): ZozuriRenderer {
  const settings = captureSettings(options);
  const { log, on, off, onError } = settings;
  const microphone = createMicrophonePipeline(settings);
  const loopback = createLoopbackPipeline(settings);

  async function startCapture(message: StartMessage = {}): Promise<void> {
    const { workletModuleUrl: given } = message;
    const workletUrl = typeof given === 'string' && given ? given : settings.workletModuleUrl;
    // The other participants are recorded without waiting for the microphone, because the user may still have to allow
    // it.
    const others = settings.enableLoopback && !message.micOnly ? loopback.start(workletUrl) : null;
    // A refused microphone doesn't reject this promise, because its pipeline reports that through
    // `onError` itself.
    await Promise.all([microphone.start(message), others]);
  }

  function stopCapture(): void {
    microphone.stop();
    loopback.stop();
  }

  const listeners: Array<[channel: string, listener: (event: unknown, payload?: unknown) => void]> = [
    [
      settings.startCaptureChannel,
      (_event, message) => {
        startCapture((message ?? {}) as StartMessage).catch((failure) => {
          log.error('[zozuri mic] the capture could not be started:', failure);
          onError(failure);
        });
      },
    ],
    [settings.stopCaptureChannel, stopCapture],
    [
      settings.selectDeviceChannel,
      (_event, choice) => microphone.choose((choice as { deviceId?: unknown } | null)?.deviceId),
    ],
    [settings.requestDevicesChannel, () => void microphone.report()],
  ];
  for (const [channel, listener] of listeners) on(channel, listener);

  return {
    uninstall() {
      stopCapture();
      // `off` must get the same function objects as `on`, which is why the list is kept.
      for (const [channel, listener] of listeners) off?.(channel, listener);
    },
    startCapture,
    stopCapture,
    isCapturing: microphone.isOpen,
  };
}
