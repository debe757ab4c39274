/** As long as a message may be. */
export const INLINE_EDIT_MAX_CHARS = 4000;
export const INLINE_EDIT_ELEMENT_ID = 'inlineEditMessageDiv';
