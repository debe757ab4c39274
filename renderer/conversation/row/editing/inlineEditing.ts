import { maxLengthTextBox } from '../../../composer/draftLength';

/** As long as a message may be. */
export const INLINE_EDIT_MAX_CHARS = maxLengthTextBox;
export const INLINE_EDIT_ELEMENT_ID = 'inlineEditMessageDiv';
