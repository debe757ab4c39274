interface OfferedSource {
  /** Displays as well, where there are several. */
  isWindow: boolean;
  release(isOpen: boolean): void;
}

interface SourceConstraints {
  mandatory?: {
    chromeMediaSource?: string;
    chromeMediaSourceId?: string;
    maxWidth?: number;
    maxHeight?: number;
    maxFrameRate?: number;
  };
}

/**
 * Lets `getUserMedia` open a screen or a window by the id that `desktopCapturer` gave it, as pages under Electron can, and
 * `getDisplayMedia` what the host's rule for the session grants.
 * The source text of this function runs in pages: it may use nothing from outside itself.
 */
export function addSourceStreams(call: (entry: string, args: unknown[]) => unknown): void {
  // Only pages from safe addresses have them.
  const devices = navigator.mediaDevices as MediaDevices | undefined;
  if (!devices) return;
  const picture = devices.getDisplayMedia.bind(devices);
  const ordinary = devices.getUserMedia.bind(devices);

  /**
   * Of a window that stands still Chromium takes one picture, and on a busy machine that is gone before anybody looks.
   * Each new viewer makes it give the picture again.
   */
  async function awaitPicture(stream: MediaStream): Promise<void> {
    for (let attempt = 0; attempt < 20; attempt++) {
      const viewer = document.createElement('video');
      viewer.muted = true;
      viewer.srcObject = stream;
      const seen = await new Promise<boolean>((resolve) => {
        viewer.onloadeddata = () => resolve(true);
        setTimeout(resolve, 250, false);
      });
      viewer.srcObject = null;
      if (seen) return;
    }
  }

  async function openSource(id: string, wanted: NonNullable<SourceConstraints['mandatory']>): Promise<MediaStream> {
    // The host makes the source the one that Chromium picks by itself, and takes that back.
    const { isWindow, release } = (await call('offerSource', [id])) as OfferedSource;
    const { maxWidth = 16_384, maxHeight = 16_384, maxFrameRate = 30 } = wanted;
    let isOpen = false;
    try {
      const stream = await picture({
        video: {
          // Without a size Chromium makes every picture 1280 by 720.
          width: { max: maxWidth },
          height: { max: maxHeight },
          frameRate: { max: maxFrameRate },
        },
        monitorTypeSurfaces: isWindow ? 'exclude' : 'include',
      } as DisplayMediaStreamOptions);
      isOpen = true;
      await awaitPicture(stream);
      return stream;
    } finally {
      release(isOpen);
    }
  }

  MediaDevices.prototype.getDisplayMedia = async (constraints = {}) => {
    const id = (await call('grantSource', [Boolean(constraints.audio)])) as string | null;
    if (!id) throw new DOMException('Permission denied', 'NotAllowedError');
    return openSource(id, {});
  };

  devices.getUserMedia = async (constraints = {}) => {
    const { mandatory } = (Object(constraints.video) as SourceConstraints) ?? {};
    if (mandatory?.chromeMediaSource !== 'desktop') return ordinary(constraints);
    return openSource(mandatory.chromeMediaSourceId ?? '', mandatory);
  };
}
