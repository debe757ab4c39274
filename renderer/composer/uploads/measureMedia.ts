const MOST_MS = 2000;

interface MediaSize {
  widthPx: number;
  heightPx: number;
}

const sizeOf = (widthPx: number, heightPx: number): MediaSize | null =>
  widthPx > 0 && heightPx > 0 ? { widthPx, heightPx } : null;

function measureImage(address: string): Promise<MediaSize | null> {
  const image = new Image();
  return new Promise((resolve, reject) => {
    image.onload = () => resolve(sizeOf(image.naturalWidth, image.naturalHeight));
    image.onerror = reject;
    image.src = address;
  });
}

function measureVideo(address: string): Promise<MediaSize | null> {
  const video = document.createElement('video');
  return new Promise((resolve, reject) => {
    video.onloadedmetadata = () => resolve(sizeOf(video.videoWidth, video.videoHeight));
    video.onerror = reject;
    video.preload = 'metadata';
    video.src = address;
  });
}

/**
 * Returns the width and height of an image or video, so that chats can reserve space for it before it has loaded. Null
 * for other files, and when the size can't be read in time.
 */
export async function measureMedia(file: File): Promise<MediaSize | null> {
  const measure = file.type.startsWith('image/') ? measureImage : file.type.startsWith('video/') ? measureVideo : null;
  if (!measure) return null;
  let address = '';
  try {
    address = URL.createObjectURL(file);
    const tooLate = new Promise<null>((resolve) => setTimeout(resolve, MOST_MS, null));
    return await Promise.race([measure(address), tooLate]);
  } catch {
    return null;
  } finally {
    if (address) URL.revokeObjectURL(address);
  }
}
