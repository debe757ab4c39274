/*
 * Keeps the state of the image viewer in the store and provides the thunks that change it. A
 * handler returns only the fields it changes, and these are merged into the rest of the state.
 * `toggleImageViewerModal` stores the gallery, the shown image and the message ID before it sets
 * the open flag. `showGalleryImage` then moves within the stored gallery and copies the chosen
 * image into the same fields.
 */
import type { AppThunk } from '../foundation/store/store';
import type { DownloadDescription } from '../media/downloadAttachment';
import { createDialogReducer } from './createDialogReducer';

type Id = string | number;

export interface GalleryImage {
  /** The ID of the message. If the message has several images, the ID of the image is appended. */
  id: Id;
  url: string;
  cacheKey: string;
  downloadFile: DownloadDescription | null;
}

interface ImageViewerState {
  isOpenImageViewerModal: boolean;
  imageFilePreviewUrl: string;
  imageCacheKey: string;
  messageId: Id;
  downloadFile: DownloadDescription | null;
  /** All images of the message. Empty if it has only one. */
  gallery: readonly GalleryImage[];
  galleryIndex: number;
}

const initialState: ImageViewerState = {
  isOpenImageViewerModal: false,
  imageFilePreviewUrl: '',
  imageCacheKey: '',
  messageId: 0,
  downloadFile: null,
  gallery: [],
  galleryIndex: 0,
};

interface ShownImage {
  url: string;
  cacheKey?: string;
  downloadFile?: DownloadDescription | null;
}

const { reducer, types } = createDialogReducer(initialState, {
  TOGGLE_IMAGE_VIEWER_MODAL: ({ toggle }: { toggle: boolean }) => ({ isOpenImageViewerModal: toggle }),
  SET_IMAGE_FILE_PREVIEW_URL: ({ url, cacheKey, downloadFile }: ShownImage) => ({
    imageFilePreviewUrl: url,
    imageCacheKey: cacheKey || '',
    downloadFile: downloadFile || null,
  }),
  SET_MESSAGE_ID_IMG_PREV_MODAL: ({ id }: { id: Id }) => ({ messageId: id }),
  SET_IMAGE_GALLERY: ({ items, index }: { items: readonly GalleryImage[]; index: number }) => ({
    gallery: items,
    galleryIndex: index,
  }),
});

export const imageViewerModal = reducer;

const setMessageId = (id: Id) => ({ type: types.SET_MESSAGE_ID_IMG_PREV_MODAL, id });
const setImageFilePreviewUrl = (url: string, cacheKey = '', downloadFile: DownloadDescription | null = null) => ({
  type: types.SET_IMAGE_FILE_PREVIEW_URL,
  url,
  cacheKey,
  downloadFile,
});
const setGallery = (items: readonly GalleryImage[], index: number) => ({ type: types.SET_IMAGE_GALLERY, items, index });

export const toggleImageViewerModal =
  (
    toggle?: boolean,
    url = '',
    messageId: Id = 0,
    cacheKey = '',
    gallery: readonly GalleryImage[] | null = null,
    index = 0,
    downloadFile: DownloadDescription | null = null,
  ): AppThunk =>
  (dispatch, getState) => {
    const isOpen = toggle ?? !getState().modals.imageViewerModal.isOpenImageViewerModal;
    // Closing, a null gallery and a gallery with one image all give an empty list, so there is
    // nothing to step through.
    const items = isOpen && gallery && gallery.length > 1 ? gallery : [];
    // The download of the gallery image takes precedence over the argument. With one image, index
    // 3 and `{ name: 'own' }`, `items` is empty, so the state gets index 0 and the file named
    // "own".
    const file = isOpen ? (items[index]?.downloadFile ?? downloadFile) : null;
    dispatch(setGallery(items, items.length > 0 ? index : 0));
    // The address, cache key and message ID are stored as passed, even on closing. A closing call
    // without them clears them through the defaults.
    dispatch(setImageFilePreviewUrl(url, cacheKey, file));
    dispatch(setMessageId(messageId));
    dispatch({ type: types.TOGGLE_IMAGE_VIEWER_MODAL, toggle: isOpen });
  };

export const showGalleryImage =
  (index: number): AppThunk =>
  (dispatch, getState) => {
    const { gallery } = getState().modals.imageViewerModal;
    const image = gallery[index];
    // An index outside the gallery, such as 2 with two images, leaves the shown image as it is.
    if (!image) return;
    dispatch(setGallery(gallery, index));
    dispatch(setImageFilePreviewUrl(image.url, image.cacheKey, image.downloadFile));
    dispatch(setMessageId(image.id));
  };
