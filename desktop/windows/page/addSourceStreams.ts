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
 * Lets `getUserMedia` open a screen or a window by the id that `desktopCapturer` gave it, as pages under Electron can.
 * The source text of this function runs in pages: it may use nothing from outside itself.
 */
export function addSourceStreams(call: (entry: string, args: unknown[]) => unknown): void {
  // Only pages from safe addresses have them.
  const devices = navigator.mediaDevices as MediaDevices | undefined;
  if (!devices) return;
  const picture = devices.getDisplayMedia.bind(devices);
  const ordinary = devices.getUserMedia.bind(devices);

  async function openSource(id: string, wanted: NonNullable<SourceConstraints['mandatory']>): Promise<MediaStream> {
    // The host makes the source the one that Chromium picks by itself, and takes that back.
    const release = (await call('offerSource', [id])) as () => void;
    const { maxWidth = 16_384, maxHeight = 16_384, maxFrameRate = 30 } = wanted;
    try {
      return await picture({
        video: {
          // Without a size Chromium makes every picture 1280 by 720.
          width: { max: maxWidth },
          height: { max: maxHeight },
          frameRate: { max: maxFrameRate },
        },
        monitorTypeSurfaces: id.startsWith('window:') ? 'exclude' : 'include',
      } as DisplayMediaStreamOptions);
    } finally {
      release();
    }
  }

  devices.getUserMedia = async (constraints = {}) => {
    const { mandatory } = (Object(constraints.video) as SourceConstraints) ?? {};
    if (mandatory?.chromeMediaSource !== 'desktop') return ordinary(constraints);
    return openSource(mandatory.chromeMediaSourceId ?? '', mandatory);
  };
}
