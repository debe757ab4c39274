/*
 * Reads the task settings and creates tasks on the server, and checks the format of both
 * responses. The two methods treat an unexpected format differently: for the settings it is an
 * error, but for a new task it is only logged.
 */
import { log } from '../foundation/log/log';
import { apiEndpoints } from '../server/apiEndpoints';
import { type TaskCreatePayload, taskCreateResponseSchema, tasksConfigSchema } from '../server/apiSchemas/desktop';
import type { Token } from '../server/chatService/serviceAnswers';
import { requireResponse } from '../server/requireResponse';
import { transactions } from '../server/transactions';

const TAG = '[tasksService]';
const { tasksV1 } = apiEndpoints;

export interface TaskBody {
  title: string;
  description?: string;
  due_on?: string;
  due_time?: string;
  priority?: string;
  category?: string;
  source?: { type: 'chat_message'; room_id: number | string; message_id: number | string };
}

export const tasksService = {
  async config(token: Token) {
    // The error must keep its HTTP status, so that a 404 can be told apart from other failures.
    const options = { quiet404: true, preserveHttpStatus: true };
    const response = requireResponse(await transactions.getRequest(tasksV1.config, token, null, options));
    // `safeParse` returns the problems instead of throwing, so they can be logged first.
    const checked = tasksConfigSchema.safeParse(response);
    if (checked.success) return checked.data.tasks;
    log.warn(TAG, 'config response shape mismatch', checked.error.issues);
    throw new Error('tasks config: response shape mismatch');
  },

  /** The server creates only one task for the same idempotency key. */
  async create(token: Token, body: TaskBody, idempotencyKey: string): Promise<Partial<TaskCreatePayload>> {
    const headers = { 'Idempotency-Key': idempotencyKey };
    const response = requireResponse(await transactions.postRequest(tasksV1.create, body, token, null, false, headers));
    const checked = taskCreateResponseSchema.safeParse(response);
    // The task was created even if the response has an unexpected format, so no error is thrown.
    if (!checked.success) log.warn(TAG, 'create response shape mismatch', checked.error.issues);
    // The unchecked response is passed on, so callers must expect any field to be missing, as
    // `Partial` says.
    return checked.success ? checked.data : (response as Partial<TaskCreatePayload>);
  },
};
