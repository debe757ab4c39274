import { createHeadlessCaptureSession } from '../capture/createHeadlessCaptureSession';
import { ZozuriEventBus } from '../ZozuriEventBus';
import { createCallSignalAgentManager } from './agentManager';
import type { AgentManagerOptions, CaptureControl, ManagerContext } from './managerContext';

interface Settings extends AgentManagerOptions {
  platform?: NodeJS.Platform;
  /** Replaces the fake capture. */
  createCapture?: (context: ManagerContext) => CaptureControl;
}

/**
 * Creates an agent manager whose capture, panel and toast are fakes. `takeHappened` returns what has happened to them
 * since its last call.
 */
export function startTestManager({ platform = 'linux', createCapture, ...options }: Settings = {}) {
  const happened: string[] = [];
  const eventBus = new ZozuriEventBus();
  eventBus.on('capture:end-suggested', ({ app, detail }) => happened.push(`ended? ${app}: ${detail}`));
  let context!: ManagerContext;
  const surface = createHeadlessCaptureSession();
  let isToastOpen = false;
  const stats: CaptureControl['state']['stats'] = { active: false, agentRestarts: 0, lastHint: null };

  function beginCapture() {
    surface.open();
    stats.active = true;
    stats.lastHint = { active: true, at: Date.now() };
    context.callEnd.clear();
    context.sendToAgent('rendererMicHint', { active: true });
    happened.push('capture');
  }

  const manager = createCallSignalAgentManager(
    { eventBus, ...options },
    {
      createSurface(given) {
        context = Object.assign(given, { platform });
        return { ...surface, bringToFront: () => void happened.push('raised') };
      },
      createCapture: (given) =>
        createCapture?.(given) ??
        ({
          triggerZozuriCapture: beginCapture,
          startCapture() {
            context.toast.closeZozuriNotification();
            beginCapture();
            return true;
          },
          stopZozuriCapture({ reason }) {
            if (!stats.active) return;
            stats.active = false;
            context.sendToAgent('rendererMicHint', { active: false });
            happened.push(`stopped: ${reason}`);
          },
          askPageForSound() {},
          state: { stats },
        } as Partial<CaptureControl> as CaptureControl),
      createToast() {
        const state: ManagerContext['toast']['state'] = { autoCloseTimer: null };
        return {
          open() {
            isToastOpen = true;
            happened.push('toast');
          },
          closeZozuriNotification() {
            if (state.autoCloseTimer) clearTimeout(state.autoCloseTimer);
            state.autoCloseTimer = null;
            isToastOpen = false;
          },
          isOpen: () => isToastOpen,
          state,
        };
      },
    },
  );
  return { manager, context, eventBus, beginCapture, stats, takeHappened: () => happened.splice(0) };
}
