/*
 * Matches requests against planned responses, first added first, and uses up one turn per match.
 * Waiting requests are in a separate list, which `forget` leaves alone.
 */
import type { PlannedResponse } from '../control/TenantControl';

interface Plan extends PlannedResponse {
  pattern: RegExp;
  left: number;
}

export class PlannedResponses {
  private plans: Plan[] = [];
  private readonly held: (() => void)[] = [];

  add(path: string, response: PlannedResponse): void {
    const escaped = path.split('*').map((part) => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&'));
    this.plans.push({ ...response, pattern: new RegExp(`^${escaped.join('[^/]*')}$`), left: response.times ?? 1 });
  }

  take(method: string, path: string): PlannedResponse | null {
    const plan = this.plans.find(
      (each) => each.pattern.test(path) && (!each.method || each.method.toUpperCase() === method),
    );
    if (!plan) return null;
    plan.left -= 1;
    // With `times` 2, `left` goes from 2 to 1 and then to 0, where the plan is removed; the caller
    // still gets it.
    if (plan.left <= 0) this.plans.splice(this.plans.indexOf(plan), 1);
    return plan;
  }

  untilReleased(): Promise<void> {
    return new Promise((resolve) => {
      this.held.push(resolve);
    });
  }

  forget(): void {
    this.plans = [];
  }

  release(): void {
    // `splice(0)` empties the list, so nobody is released twice.
    for (const goOn of this.held.splice(0)) goOn();
  }
}
