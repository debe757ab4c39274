import type { sendForm as realSendForm } from './sendForm';

/** Stands in for `sendForm` where a test plays the server as `fetch`. */
export const sendForm: typeof realSendForm = ({ method, address, headers, form }) =>
  fetch(address, { method, headers, body: form });
