/** Pixels. Twice the displayed width, so that the thumbnail is sharp on every screen. */
const WIDTH = 160;
const HEIGHT = 140;

/**
 * Returns a thumbnail of an image file as a data URL. It isn't drawn by the host, which would block the page while
 * reading a large photo.
 */
export async function drawThumbnail(file: Blob): Promise<string> {
  const address = URL.createObjectURL(file);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    const { naturalWidth: width, naturalHeight: height } = image;
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { width: WIDTH, height: HEIGHT });
    // The image fills the tile and is cropped equally on both sides.
    const scale = Math.max(WIDTH / width, HEIGHT / height);
    const [drawnWidth, drawnHeight] = [width * scale, height * scale];
    const context = canvas.getContext('2d');
    context?.drawImage(image, (WIDTH - drawnWidth) / 2, (HEIGHT - drawnHeight) / 2, drawnWidth, drawnHeight);
    return canvas.toDataURL();
  } finally {
    URL.revokeObjectURL(address);
  }
}
