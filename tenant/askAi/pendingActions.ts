import { randomUUID } from 'node:crypto';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';

interface PendingAction<Value> {
  by: Person;
  /** Runs the action, and returns the assistant's message about the result. */
  run: (value: Value) => string;
}

const refuseSpent = () => {
  const message = 'This has been answered already, or has expired.';
  return refuse(404, 'not_found', message, {
    error: { code: 'not_found', message, details: { terminal: true } },
  });
};

/** Actions that wait for a response from the user who asked for them. Each can run only once. */
function pendingActions<Value>() {
  const waiting = perCompany(() => new Map<string, PendingAction<Value>>());
  return {
    add(company: Company, action: PendingAction<Value>): string {
      const id = randomUUID();
      waiting(company).set(id, action);
      return id;
    },
    take(company: Company, person: Person, id: string): PendingAction<Value> {
      const action = waiting(company).get(id);
      if (action?.by !== person) return refuseSpent();
      waiting(company).delete(id);
      return action;
    },
  };
}

export const confirmations = pendingActions<void>();
export const forms = pendingActions<Record<string, unknown>>();
