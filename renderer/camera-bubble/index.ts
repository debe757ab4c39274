import type { SideWindowBridges } from '../../common/sideWindowBridges';

const query = new URLSearchParams(location.search);
const device = query.get('device') ?? '';
const video = document.getElementById('camera') as HTMLVideoElement;
const unavailable = document.getElementById('unavailable') as HTMLElement;
const { cameraBubble } = window as Partial<SideWindowBridges>;

/** Milliseconds. Without this pause, a broken camera would be opened again and again without end. */
const REOPEN_DELAY_MS = 1000;

const say = (...words: unknown[]) => console.log('[camera-bubble]', ...words);

/** Opens the camera without its microphone, because the recording captures the microphone itself. */
const open = (named?: string) =>
  navigator.mediaDevices.getUserMedia({ video: named ? { deviceId: { exact: named } } : true, audio: false });

async function openCamera(): Promise<MediaStream> {
  if (!device) return open();
  try {
    return await open(device);
  } catch (error) {
    say('the chosen camera failed, trying any', String(error));
    return open();
  }
}

function showCamera(isShown: boolean): void {
  video.hidden = !isShown;
  unavailable.hidden = isShown;
}

async function start(): Promise<void> {
  try {
    const stream = await openCamera();
    // If the camera is disconnected during the recording, another one is shown.
    stream.getVideoTracks()[0]?.addEventListener('ended', () => setTimeout(start, REOPEN_DELAY_MS));
    video.srcObject = stream;
    showCamera(true);
    say('camera open');
    await video.play().catch((error) => say('play refused', String(error)));
  } catch (error) {
    say('no camera', String(error));
    showCamera(false);
  }
}

unavailable.textContent = query.get('unavailable') ?? '';
document.body.classList.toggle('rect', query.get('shape') === 'rect');
video.addEventListener('loadedmetadata', () => cameraBubble?.reportSize(video.videoWidth, video.videoHeight));
// The user may connect a camera only now, or connect it again.
navigator.mediaDevices.addEventListener('devicechange', () => video.hidden && void start());
void start();
