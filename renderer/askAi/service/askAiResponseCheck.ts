import type { z } from 'zod';
import { send, validate } from '../../server/chatService/serviceAnswers';

/** An answer of another shape is logged and given back as it came: its other members still serve. */
export const askAiResponseCheck = <Schema extends z.ZodType>(label: string, schema: Schema, answer: unknown) =>
  validate(label, schema, answer, '[askAiService/validate]');

/** Sends a request and gives its checked answer. The label names the operation in the log. */
export const askChecked = async <Schema extends z.ZodType>(
  label: string,
  schema: Schema,
  ...request: Parameters<typeof send>
) => askAiResponseCheck(label, schema, await send(...request));
