import type { sendForm as realSendForm } from './sendForm';

/** Sends forms with `fetch`, for tests that mock it. */
export const sendForm: typeof realSendForm = ({ method, address, headers, form }) =>
  fetch(address, { method, headers, body: form });
