/*
 * Connects the image viewer to the store. It reads the viewed image and its gallery, gets the
 * image through the media cache and turns the viewer's callbacks into actions. A switch goes
 * through the store too: `showGalleryImage` changes the state, and the next render asks for the
 * new image and its neighbours.
 */
import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { type GalleryImage, showGalleryImage, toggleImageViewerModal } from '../../modals/imageViewerModal';
import { useCachedImage } from '../useCachedImage';
import { useViewerDownload } from '../useViewerDownload';
import { ImageViewerModal } from './ImageViewerModal';

/**
 * An image without a cache key is cached under its address.
 */
const useViewedImage = ({ url, cacheKey }: Pick<GalleryImage, 'url' | 'cacheKey'>, isUrgent = false) =>
  useCachedImage({ key: cacheKey || url, address: url, note: '[ImageViewerModal] image download', isUrgent });

/**
 * Used where the gallery has no neighbour, for example before index 0. The hook must run in each
 * render, so the call can't be skipped there.
 */
const NO_IMAGE = { url: '', cacheKey: '' };

export function ImageViewerModalContainer() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const viewer = useSelector(({ modals }: RootState) => modals.imageViewerModal);
  const { imageFilePreviewUrl: url, imageCacheKey: cacheKey, gallery, galleryIndex, downloadFile, messageId } = viewer;
  const image = useViewedImage({ url, cacheKey }, true);
  // Loads the next and the previous image in advance.
  useViewedImage(gallery[galleryIndex + 1] ?? NO_IMAGE);
  useViewedImage(gallery[galleryIndex - 1] ?? NO_IMAGE);
  return (
    <ImageViewerModal
      image={image}
      imageId={messageId || url}
      name={downloadFile?.name ?? ''}
      galleryCount={gallery.length}
      galleryIndex={galleryIndex}
      download={useViewerDownload(downloadFile)}
      onShow={(index) => dispatch(showGalleryImage(index))}
      onClose={() => dispatch(toggleImageViewerModal(false))}
    />
  );
}
