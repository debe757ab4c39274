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

/** The small picture of an image file: nothing while it is being drawn, empty when it can't be. */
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
