import { zozuriChannels } from '../../../common/zozuri/zozuriChannels';
import { createLoopbackPipeline } from './loopbackPipeline';
import { createMicrophonePipeline, type StartMessage } from './microphonePipeline';
import type { ZozuriRendererOptions } from './rendererOptions';

/** Lets the host hear a meeting through this page. It says when. */
export function installZozuriRenderer(settings: ZozuriRendererOptions): { stopCapture: () => void } {
  const { log, on } = settings;
  const microphone = createMicrophonePipeline(settings);
  const loopback = createLoopbackPipeline(settings);

  async function startCapture(message: StartMessage): Promise<void> {
    const { workletModuleUrl: given } = message;
    const workletUrl = typeof given === 'string' && given ? given : settings.workletModuleUrl;
    // The call goes on while the person is still being asked for the microphone, or when there is none.
    await Promise.all([microphone.start(message), loopback.start(workletUrl)]);
  }

  function stopCapture(): void {
    microphone.stop();
    loopback.stop();
  }

  on(zozuriChannels.startPageAudio, (_event, message) => {
    startCapture((message ?? {}) as StartMessage).catch((failure) =>
      log.error('[zozuri mic] the capture could not be started:', failure),
    );
  });
  on(zozuriChannels.stopPageAudio, stopCapture);
  on(zozuriChannels.selectMicrophone, (_event, choice) =>
    microphone.choose((choice as { deviceId?: unknown } | null)?.deviceId),
  );
  on(zozuriChannels.requestMicrophoneDevices, () => void microphone.report());
  return { stopCapture };
}
