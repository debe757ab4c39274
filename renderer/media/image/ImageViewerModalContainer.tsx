import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { type GalleryImage, showGalleryImage, toggleImageViewerModal } from '../../modals/imageViewerModal';
import { useCachedPicture } from '../useCachedPicture';
import { useViewerDownload } from '../useViewerDownload';
import { ImageViewerModal } from './ImageViewerModal';

/** Of the person's own machine: nobody needs to be asked for it. */
const isLocal = (address: string) => /^(?:blob|data):/i.test(address);

function useViewedPicture({ url, cacheKey }: Pick<GalleryImage, 'url' | 'cacheKey'>): string | undefined {
  const note = '[ImageViewerModal] image download';
  const cached = useCachedPicture({ key: isLocal(url) ? null : cacheKey || url, address: url, note });
  return isLocal(url) ? url : cached;
}

const NO_PICTURE = { url: '', cacheKey: '' };

export const ImageViewerModalContainer = withErrorHandler(function ImageViewerOfStore() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const viewer = useSelector(({ modals }: RootState) => modals.imageViewerModal);
  const { imageFilePreviewUrl: url, imageCacheKey: cacheKey, gallery, galleryIndex, downloadFile, messageId } = viewer;
  const picture = useViewedPicture({ url, cacheKey });
  // The next ones are there when they are asked for.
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
});
