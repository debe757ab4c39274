interface OfferedSource {
  /**
   * True when Chromium must capture a window. For any display except the first, this is a window with a live copy of
   * the display.
   */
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
 * Lets `getUserMedia` open a screen or window by its ID from `desktopCapturer`, as in Electron. Also makes
 * `getDisplayMedia` ask the host what the page may share. This function is passed to the page as a string, so it can't
 * use imports or closures.
 */
export function addSourceStreams(call: (entry: string, args: unknown[]) => unknown): void {
  // Insecure pages, such as those loaded over HTTP, can't record anything, so they have no `mediaDevices`.
  const devices = navigator.mediaDevices as MediaDevices | undefined;
  if (!devices) return;
  const getDisplayMedia = devices.getDisplayMedia.bind(devices);
  const ordinary = devices.getUserMedia.bind(devices);

  /**
   * Waits for the first frame. If a window doesn't change, Chromium sends only one frame, which may be lost on a busy
   * machine. Each new video element makes Chromium send the frame again.
   */
  async function awaitFirstFrame(stream: MediaStream): Promise<void> {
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
    // Until `release` is called, Chromium picks this screen or window without asking the user.
    const { isWindow, release } = (await call('offerSource', [id])) as OfferedSource;
    const { maxWidth = 16_384, maxHeight = 16_384, maxFrameRate = 30 } = wanted;
    let isOpen = false;
    try {
      const stream = await getDisplayMedia({
        video: {
          // Without a size, Chromium scales every stream to 1280 × 720.
          width: { max: maxWidth },
          height: { max: maxHeight },
          frameRate: { max: maxFrameRate },
        },
        monitorTypeSurfaces: isWindow ? 'exclude' : 'include',
      } as DisplayMediaStreamOptions);
      isOpen = true;
      await awaitFirstFrame(stream);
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
  /**
   * The last known cameras, microphones and speakers, to ignore `devicechange` events that only the system sound has
   * caused. Null until the page asks for the system sound.
   */
  let knownDevices: string | null = null;

  // Hides the system sound from the page's list of devices. Otherwise, the page would take it for a microphone.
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
    // Our listener must run before the page's. It is added as late as possible, because any `devicechange` listener
    // makes Chromium start a process that looks for cameras.
    if (type === 'devicechange') listen(type, onChange);
    listen(type, ...rest);
  };

  /**
   * Opens the system sound, which the host offers as an audio input with this label. Turns off Chromium's filters for
   * calls, because they would distort the sound.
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
    // The host has granted only the system sound, so the screen isn't shared.
    if (!id && sound) return openSound(sound);
    if (!id) throw new DOMException('Permission denied', 'NotAllowedError');
    const stream = await openSource(id, {});
    // If the system sound can't be opened, the screen is shared without it.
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
