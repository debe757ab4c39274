const ADDRESS = /^\w+(?:[.-]\w+)*@\w+(?:[.-]\w+)*\.[a-z]{2,}$/i;

/** Whether what somebody typed is an e-mail address, and nothing but that. */
export const isEmailEntry = (text: string): boolean => ADDRESS.test(text.trim());
