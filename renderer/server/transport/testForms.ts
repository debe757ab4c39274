import type { sendForm as realSendForm } from './sendForm';

/** Replaces `sendForm` in tests that mock `fetch`. */
export const sendForm: typeof realSendForm = ({ method, address, headers, form }) =>
  fetch(address, { method, headers, body: form });
