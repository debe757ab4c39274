/** Twice as large as its tile: sharp on every screen. */
const WIDTH = 160;
const HEIGHT = 140;

/**
 * A small picture of an image file, as a data address. The page draws it, since the host would hold up the page while it
 * reads a large photo.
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
    // Fills the tile; what doesn't fit is cut at both sides.
    const scale = Math.max(WIDTH / width, HEIGHT / height);
    const [drawnWidth, drawnHeight] = [width * scale, height * scale];
    const context = canvas.getContext('2d');
    context?.drawImage(image, (WIDTH - drawnWidth) / 2, (HEIGHT - drawnHeight) / 2, drawnWidth, drawnHeight);
    return canvas.toDataURL();
  } finally {
    URL.revokeObjectURL(address);
  }
}
