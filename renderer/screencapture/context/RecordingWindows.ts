import type { ScreencaptureNamespace } from '../../../common/bridgeFallbacks';

export type SurfaceHost = Pick<
  ScreencaptureNamespace,
  'hideCaptureFrame' | 'hideRecordingBar' | 'hideCameraBubble' | 'restoreAppWindow'
>;

type Surface = 'frame' | 'bar' | 'bubble' | 'background';

/** Remembers which windows a recording has opened or hidden, so that exactly these changes can be reverted. */
export class RecordingWindows {
  readonly #raised = new Set<Surface>();
  /** True after the recording has ended. */
  isLowered = false;
  readonly #lower: [Surface, () => Promise<void>][];

  constructor(host: SurfaceHost) {
    this.#lower = [
      ['frame', () => host.hideCaptureFrame()],
      ['bar', () => host.hideRecordingBar()],
      ['bubble', () => host.hideCameraBubble()],
      ['background', () => host.restoreAppWindow()],
    ];
  }

  note(surface: Surface): void {
    this.#raised.add(surface);
  }

  forget(surface: Surface): void {
    this.#raised.delete(surface);
  }

  async lower(): Promise<void> {
    this.isLowered = true;
    for (const [surface, undo] of this.#lower) {
      if (this.#raised.delete(surface)) await undo().catch(() => {});
    }
  }
}
