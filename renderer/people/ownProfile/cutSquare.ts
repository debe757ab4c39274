interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Crops a square from an image and scales it to `side` pixels. `area` is in pixels of the original image. Null when the
 * result is empty.
 */
export async function cutSquare(source: string, area: Area, side: number): Promise<File | null> {
  const image = new Image();
  image.src = source;
  await image.decode();
  const canvas = document.createElement('canvas');
  canvas.width = side;
  canvas.height = side;
  const context = canvas.getContext('2d');
  if (!context) return null;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, area.x, area.y, area.width, area.height, 0, 0, side, side);
  const type = 'image/jpeg';
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type));
  return blob && new File([blob], 'newFile.jpeg', { type });
}
