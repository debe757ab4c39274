import { randomUUID } from 'node:crypto';
import { notifyRoom } from '../../chat/events';
import type { Company } from '../../company/Company';
import { perCompany } from '../../company/perCompany';
import type { Message, Person } from '../../company/records';
import { refuse } from '../../http/refuse';

/** An action that the assistant has offered in a chat. Only the user who asked for it can confirm it. */
export interface ActionRequest {
  id: string;
  kind: 'create_task';
  summary: string;
  by: Person;
  status: 'pending' | 'confirmed' | 'cancelled';
  run: () => void;
}

const requests = perCompany(() => new Map<string, ActionRequest>());

export function proposeAction(
  company: Company,
  proposal: Pick<ActionRequest, 'kind' | 'summary' | 'by' | 'run'>,
): ActionRequest {
  const request: ActionRequest = { ...proposal, id: randomUUID(), status: 'pending' };
  requests(company).set(request.id, request);
  return request;
}

export const actionPayload = ({ id, kind, summary, by, status }: ActionRequest) => ({
  id,
  kind,
  summary,
  invoker_user_id: by.id,
  permitted_confirmer_ids: [by.id],
  status,
  resolved_by_user_id: status === 'pending' ? null : by.id,
  expires_at: null,
});

const proposes = ({ extras }: Message, id: string) => JSON.stringify(extras?.(null) ?? null).includes(id);

/**
 * Confirms or cancels an action that the assistant has offered. If the user has already done either, fails with an
 * error that says which.
 */
export function decideAction(company: Company, person: Person, id: string, status: 'confirmed' | 'cancelled') {
  const request = requests(company).get(id);
  if (request?.by !== person) return refuse(403, 'forbidden', 'Only the person who asked for this may decide.');
  if (request.status !== 'pending') {
    return refuse(409, 'already_resolved', 'This was decided before.', { action_request: actionPayload(request) });
  }
  request.status = status;
  if (status === 'confirmed') request.run();
  const message = [...company.messages.values()].findLast((each) => proposes(each, id));
  const payload = actionPayload(request);
  if (message) {
    notifyRoom(company, message.room, 'ask_ai:action_resolved', { message_id: message.id, action_request: payload });
  }
  return payload;
}
