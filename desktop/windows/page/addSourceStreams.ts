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
  // Only pages from safe addresses have media devices.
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

  const SYSTEM_SOUND = 'system-sound-';
  const allInputs = devices.enumerateDevices.bind(devices);
  const isPersons = ({ label }: MediaDeviceInfo) => !label.startsWith(SYSTEM_SOUND);
  const personsDevices = async () => (await allInputs()).filter(isPersons);
  const namesOf = (list: MediaDeviceInfo[]) => list.map(({ deviceId, label }) => deviceId + label).join();
  /** Null until the page has heard the system. */
  let knownDevices: string | null = null;

  // The input below is nobody's microphone: a page neither lists it nor looks for another microphone when it comes or goes.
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
    // Before the page's own, and not without one: for whoever listens Chromium starts a process that looks for cameras.
    if (type === 'devicechange') listen(type, onChange);
    listen(type, ...rest);
  };

  /** The host has made what the machine plays an input of this label. It comes as it is: a call's echo is no fault in it. */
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
    // The sound alone is asked for without a picture of the screen, which people would see being taken.
    if (!id && sound) return openSound(sound);
    if (!id) throw new DOMException('Permission denied', 'NotAllowedError');
    const stream = await openSource(id, {});
    // A machine without sound still has a picture.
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
