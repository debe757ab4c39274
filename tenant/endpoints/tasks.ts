import { z } from 'zod';
import { cutText } from '../../common/cutText';
import { id, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route } from '../http/route';
import { createTask, type Task, tasksOf } from '../tasks/tasks';

const MOST_TITLE_CHARS = 255;

const taskRules = z.strictObject({
  title: text.optional(),
  description: text.max(10_000).optional(),
  due_on: text.optional(),
  due_time: text.regex(/^\d\d:\d\d$/).optional(),
  priority: text.optional(),
  category: text.optional(),
  source: z.strictObject({ type: z.literal('chat_message'), room_id: id, message_id: id }).optional(),
});

const taskPayload = ({ id: taskId, title, priority, category, dueOn, dueTime }: Task) => ({
  id: taskId,
  title,
  priority,
  category,
  status: 'open',
  due_on: dueOn,
  due_at: dueOn && dueTime ? `${dueOn}T${dueTime}:00` : null,
  url_in_app: `/apps/tasks/my_tasks/${taskId}`,
});

/** Endpoints for tasks. The client can only create tasks. Users see them on the company's website. */
export const tasks = [
  route('GET /api/v1/tasks/config', {}, ({ company }) => ({ tasks: tasksOf(company).config })),

  route('POST /api/v1/tasks', { body: taskRules }, (call) =>
    handleOnce(call, () => {
      const { company, me, body } = call;
      const { config } = tasksOf(company);
      if (!config.enabled || !config.can_create) {
        return refuse(403, 'tasks_not_enabled', 'Tasks are switched off in this company.');
      }
      const title = body.title?.trim();
      if (!title) return refuse(422, 'missing_params', 'A task needs a title.');
      if (body.due_on !== undefined && !z.iso.date().safeParse(body.due_on).success) {
        return refuse(422, 'invalid_due_date', 'This is no date.');
      }
      const message = body.source ? company.messages.get(body.source.message_id) : undefined;
      const task = createTask(company, {
        owner: me,
        title: cutText(title, MOST_TITLE_CHARS),
        description: body.description ?? '',
        dueOn: body.due_on ?? null,
        dueTime: body.due_time ?? null,
        priority: body.priority ?? 'normal',
        category: body.category ?? null,
        message: message?.room.members.has(me.id) ? message : null,
      });
      const truncated = title.length > MOST_TITLE_CHARS ? ['title'] : [];
      return new Reply(201, { task: taskPayload(task), warnings: [], truncated_fields: truncated });
    }),
  ),
];
