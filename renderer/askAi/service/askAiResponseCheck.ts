import type { z } from 'zod';
import { send, validate } from '../../server/chatService/serviceAnswers';

/** Checks a response. An invalid response is logged but still returned, because some of its fields may be usable. */
export const askAiResponseCheck = <Schema extends z.ZodType>(label: string, schema: Schema, response: unknown) =>
  validate(label, schema, response, '[askAiService/validate]');

/** Sends a request and checks its response. `label` names the request in the log. */
export const askChecked = async <Schema extends z.ZodType>(
  label: string,
  schema: Schema,
  ...request: Parameters<typeof send>
) => askAiResponseCheck(label, schema, await send(...request));
