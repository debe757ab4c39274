import { maxLengthTextBox } from '../../../composer/draftLength';

/** Maximum number of characters. It is the same for new messages. */
export const INLINE_EDIT_MAX_CHARS = maxLengthTextBox;
export const INLINE_EDIT_ELEMENT_ID = 'inlineEditMessageDiv';
