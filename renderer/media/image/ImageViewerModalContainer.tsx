import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { type GalleryImage, showGalleryImage, toggleImageViewerModal } from '../../modals/imageViewerModal';
import { useCachedPicture } from '../useCachedPicture';
import { useViewerDownload } from '../useViewerDownload';
import { ImageViewerModal } from './ImageViewerModal';

const useViewedPicture = ({ url, cacheKey }: Pick<GalleryImage, 'url' | 'cacheKey'>, isUrgent = false) =>
  useCachedPicture({ key: cacheKey || url, address: url, note: '[ImageViewerModal] image download', isUrgent });

const NO_PICTURE = { url: '', cacheKey: '' };

export function ImageViewerModalContainer() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const viewer = useSelector(({ modals }: RootState) => modals.imageViewerModal);
  const { imageFilePreviewUrl: url, imageCacheKey: cacheKey, gallery, galleryIndex, downloadFile, messageId } = viewer;
  const picture = useViewedPicture({ url, cacheKey }, true);
  // Loads the next and the previous image in advance.
  useViewedPicture(gallery[galleryIndex + 1] ?? NO_PICTURE);
  useViewedPicture(gallery[galleryIndex - 1] ?? NO_PICTURE);
  return (
    <ImageViewerModal
      picture={picture}
      pictureId={messageId || url}
      name={downloadFile?.name ?? ''}
      galleryCount={gallery.length}
      galleryIndex={galleryIndex}
      download={useViewerDownload(downloadFile)}
      onShow={(index) => dispatch(showGalleryImage(index))}
      onClose={() => dispatch(toggleImageViewerModal(false))}
    />
  );
}
