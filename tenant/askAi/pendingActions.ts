import { randomUUID } from 'node:crypto';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';

interface PendingAction<Value> {
  by: Person;
  /** Gives what the assistant says when it is done. */
  run: (value: Value) => string;
}

const refuseSpent = () => {
  const message = 'This has been answered already, or has expired.';
  return refuse(404, 'not_found', message, {
    error: { code: 'not_found', message, details: { terminal: true } },
  });
};

/** Actions that wait for the person who asked for them. Each is taken up once. */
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

/** Wait for a yes. */
export const confirmations = pendingActions<void>();
/** Wait for the values of a form. */
export const forms = pendingActions<Record<string, unknown>>();
