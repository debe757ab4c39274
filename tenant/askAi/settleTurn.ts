import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { assistanceOf } from './assistance';
import { addTurn, type Turn } from './conversation';

interface Part {
  type: string;
}

const asksFor = ({ metadata }: Turn, id: string) => JSON.stringify(metadata).includes(id);

/**
 * Called after the user has submitted a form in an answer, or has confirmed or cancelled an action. Removes the form,
 * and adds the result as a new answer.
 */
export function settleTurn(company: Company, person: Person, id: string, outcome: string): void {
  for (const conversation of assistanceOf(company, person).conversations.values()) {
    const turn = conversation.turns.find((each) => asksFor(each, id));
    if (!turn) continue;
    const response = turn.metadata.ui_response as { components: Part[] };
    const components = response.components.filter(({ type }) => type !== 'form_collector');
    turn.metadata = { ...turn.metadata, ui_response: { ...response, components }, confirmation_pending: false };
    addTurn(company, conversation, { role: 'assistant', text: outcome });
    return;
  }
}
