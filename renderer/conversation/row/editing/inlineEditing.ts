import { maxLengthTextBox } from '../../../composer/draftLength';

/** Same limit as for new messages. */
export const INLINE_EDIT_MAX_CHARS = maxLengthTextBox;
export const INLINE_EDIT_ELEMENT_ID = 'inlineEditMessageDiv';
