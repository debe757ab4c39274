import type { BridgeApi, BridgeImage } from '../common/bridgeApi';
import type { ImageLoadRequest } from '../common/bridgeServices';
import { callHost } from './hostServices';
import { safeLogError } from './safeCall';

const emptyDataUrl = 'data:image/png;base64,';

/**
 * Only remembers how to resize an image. The host resizes it when the page requests the result, so that the full-size
 * image isn't sent to the page.
 */
function image(recipe: ImageLoadRequest): BridgeImage {
  const getSize = () => callHost('nativeImage.getSize', { width: 0, height: 0 }, recipe);
  return {
    resize: (size) => image({ ...recipe, sizes: [...recipe.sizes, size] }),
    toDataURL: () => callHost('nativeImage.toDataURL', emptyDataUrl, recipe),
    isEmpty: () => getSize().width === 0,
    getSize,
  };
}

const emptyImage = () => image({ sizes: [] });

export const nativeImageNamespace: BridgeApi['nativeImage'] = {
  createFromPath(path) {
    if (typeof path === 'string' && path !== '') return image({ path, sizes: [] });
    safeLogError('nativeImage.createFromPath', 'refused non-string path');
    return emptyImage();
  },
  createFromDataURL(address) {
    if (typeof address === 'string' && address.startsWith('data:')) return image({ dataUrl: address, sizes: [] });
    safeLogError('nativeImage.createFromDataURL', 'refused non-data-URL');
    return emptyImage();
  },
  createEmpty: emptyImage,
};
