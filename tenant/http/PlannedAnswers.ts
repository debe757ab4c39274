/*
 * Keeps planned answers in the order they were added and hands each out a limited number of times.
 * It also parks requests until `release` wakes them.
 */
import type { PlannedAnswer } from '../control/TenantControl';

interface Plan extends PlannedAnswer {
  pattern: RegExp;
  left: number;
}

/** Responses that tests have set for the next requests of a path. */
export class PlannedAnswers {
  private plans: Plan[] = [];
  private readonly held: (() => void)[] = [];

  add(path: string, answer: PlannedAnswer): void {
    const escaped = path.split('*').map((part) => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&'));
    this.plans.push({ ...answer, pattern: new RegExp(`^${escaped.join('[^/]*')}$`), left: answer.times ?? 1 });
  }

  take(method: string, path: string): PlannedAnswer | null {
    const plan = this.plans.find(
      (each) => each.pattern.test(path) && (!each.method || each.method.toUpperCase() === method),
    );
    if (!plan) return null;
    plan.left -= 1;
    if (plan.left <= 0) this.plans.splice(this.plans.indexOf(plan), 1);
    return plan;
  }

  untilReleased(): Promise<void> {
    return new Promise((resolve) => {
      this.held.push(resolve);
    });
  }

  /**
   * Requests that are already held keep waiting.
   */
  forget(): void {
    this.plans = [];
  }

  release(): void {
    for (const goOn of this.held.splice(0)) goOn();
  }
}
