import { useEffect, useState } from 'react';
import { log } from '../../foundation/log/log';
import { drawThumbnail } from './drawThumbnail';

const drawn = new WeakMap<File, Promise<string>>();

function thumbnailOf(file: File): Promise<string> {
  const drawing =
    drawn.get(file) ??
    drawThumbnail(file).catch((failure) => {
      log.error('[composerAttachments/thumbnail]', failure);
      return '';
    });
  drawn.set(file, drawing);
  return drawing;
}

/** Returns the thumbnail of an image file. Undefined while it is being drawn, empty when this fails. */
export function useThumbnail(file: File): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    let isShown = true;
    void thumbnailOf(file).then((thumbnail) => isShown && setAddress(thumbnail));
    return () => {
      isShown = false;
    };
  }, [file]);
  return address;
}
