interface OfferedSource {
  /** True also for one of several displays, which is offered as a window. */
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
 * Lets `getUserMedia` open a screen or window by its ID from `desktopCapturer`, as in Electron. `getDisplayMedia` opens
 * what the host grants. Runs in pages from its source text, so it can't use anything outside itself.
 */
export function addSourceStreams(call: (entry: string, args: unknown[]) => unknown): void {
  // Only secure pages have media devices.
  const devices = navigator.mediaDevices as MediaDevices | undefined;
  if (!devices) return;
  const picture = devices.getDisplayMedia.bind(devices);
  const ordinary = devices.getUserMedia.bind(devices);

  /**
   * Waits for the first frame. Chromium sends only one frame of a window that doesn't change, and on a busy machine it
   * may be lost. Each new video element makes Chromium send the frame again.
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
    // The host makes this source the one that Chromium picks automatically. `release` ends this.
    const { isWindow, release } = (await call('offerSource', [id])) as OfferedSource;
    const { maxWidth = 16_384, maxHeight = 16_384, maxFrameRate = 30 } = wanted;
    let isOpen = false;
    try {
      const stream = await picture({
        video: {
          // Without a size, Chromium scales every stream to 1280 × 720.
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

  const SYSTEM_SOUND = 'system-sound-';
  const allInputs = devices.enumerateDevices.bind(devices);
  const isPersons = ({ label }: MediaDeviceInfo) => !label.startsWith(SYSTEM_SOUND);
  const personsDevices = async () => (await allInputs()).filter(isPersons);
  const namesOf = (list: MediaDeviceInfo[]) => list.map(({ deviceId, label }) => deviceId + label).join();
  /** Null until the page has asked for the system sound. */
  let knownDevices: string | null = null;

  // The input for the system sound is no microphone. So pages must not list it, or look for another microphone when it
  // appears or disappears.
  devices.enumerateDevices = personsDevices;
  const onChange = (event: Event) => {
    if (knownDevices === null || !event.isTrusted) return;
    event.stopImmediatePropagation();
    void personsDevices().then((list) => {
      if (namesOf(list) === knownDevices) return;
      knownDevices = namesOf(list);
      devices.dispatchEvent(new Event('devicechange'));
    });
  };
  const listen = devices.addEventListener.bind(devices) as EventTarget['addEventListener'];
  devices.addEventListener = (type: string, ...rest: [EventListener]) => {
    // Must run before the page's own listener. Not added earlier, because any listener makes Chromium start a process
    // that looks for cameras.
    if (type === 'devicechange') listen(type, onChange);
    listen(type, ...rest);
  };

  /**
   * Opens the system sound, which the host offers as an audio input with this label. The filters for calls are off,
   * because they would damage it.
   */
  async function openSound(label: string): Promise<MediaStream> {
    const input = (await allInputs()).find((device) => device.kind === 'audioinput' && device.label === label);
    if (!input) throw new DOMException('The system sound has gone', 'NotFoundError');
    const asItIs = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };
    return ordinary({ audio: { deviceId: { exact: input.deviceId }, ...asItIs } });
  }

  MediaDevices.prototype.getDisplayMedia = async (constraints = {}) => {
    if (constraints.audio) knownDevices ??= namesOf(await personsDevices());
    type Granted = { id: string | null; sound: string | null };
    const { id, sound } = (await call('grantSource', [Boolean(constraints.audio)])) as Granted;
    // Only the sound was granted. The screen must not be opened too, because the user would see that it is being
    // shared.
    if (!id && sound) return openSound(sound);
    if (!id) throw new DOMException('Permission denied', 'NotAllowedError');
    const stream = await openSource(id, {});
    // A computer without sound can still share its screen.
    const heard = sound ? await openSound(sound).catch(() => null) : null;
    for (const track of heard?.getAudioTracks() ?? []) stream.addTrack(track);
    return stream;
  };

  devices.getUserMedia = async (constraints = {}) => {
    const { mandatory } = (Object(constraints.video) as SourceConstraints) ?? {};
    if (mandatory?.chromeMediaSource !== 'desktop') return ordinary(constraints);
    return openSource(mandatory.chromeMediaSourceId ?? '', mandatory);
  };
}
