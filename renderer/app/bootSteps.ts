/*
 * Builds an ordered table of start-up steps. The `run` of each step dispatches a thunk on the
 * shared store, and most steps import their feature's module only inside `run`, so building the
 * table doesn't start those imports. The optional `isMissing` reads the store at the moment of the
 * call, so its answer changes as the features load. The optional `reconnected` catches up after an
 * outage with a different thunk from the one in `run`.
 */
import { selectConfigReceived, selectFeatureEnabled } from '../aiNotepad/selectors/captureSelectors';
import { selectBootstrapBranding } from '../bootstrap/bootstrapSelectors';
import { lateBound } from '../foundation/lateBound';
import type { AppThunk } from '../foundation/store/store';
import { store } from '../foundation/store/store';
import { themeApply } from '../foundation/theme/themeApply';
import { selectRecorderGate } from '../recorder/recorderSelectors';
import { getTheme, themeFromAnswer } from '../server/brandingService';
import { selectTasksConfigStatus } from '../tasks/taskSelectors';
import type { BootStep } from './appBoot';

/**
 * Applies the company's colours. Newer servers send them with the first response after a sign-in. Older servers need a
 * separate request.
 */
const applyServerTheme = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  // Three cases: `undefined` leads to the separate request, an object is applied directly, and
  // another empty value such as null leaves the theme alone without a request.
  const branding = selectBootstrapBranding(getState());
  if (branding === undefined) themeApply(await getTheme(getState().auth.sessionId));
  else if (branding) themeApply(themeFromAnswer(branding));
};

/** The features that start after a sign-in, in this order. */
export const bootSteps: readonly BootStep[] = [
  {
    name: 'bootstrapTarnisRealtime',
    needsUser: true,
    // The actions are looked up when the step runs, not when this module loads.
    run: () => store.dispatch(lateBound.getTarnisRealtimeActions().bootstrap()),
  },
  { name: 'applyServerTheme', run: () => store.dispatch(applyServerTheme()) },
  {
    name: 'bootstrapRecorder',
    needsUser: true,
    run: async () => store.dispatch((await import('../recorder/bootstrap/bootstrapRecorder')).bootstrapRecorder()),
    // Only null counts as missing. Any other value of the gate, including false, means that there
    // is an answer.
    isMissing: () => selectRecorderGate(store.getState()) === null,
  },
  {
    name: 'bootstrapAiNotepad',
    needsUser: true,
    run: async () => {
      const { AiNotepadActions } = await import('../aiNotepad/AiNotepadActions');
      return store.dispatch(AiNotepadActions.bootstrapAiNotepadAsync());
    },
    isMissing: () => !selectConfigReceived(store.getState()),
    reconnected: async () => {
      // Checked before the import, so a disabled feature neither loads the outbox code nor
      // dispatches anything.
      if (!selectFeatureEnabled(store.getState())) return;
      const { notepadReconnectedAsync } = await import('../aiNotepad/outbox/notepadReconnectedAsync');
      await store.dispatch(notepadReconnectedAsync());
    },
  },
  {
    name: 'hydrateAskAi',
    needsUser: true,
    run: async () => store.dispatch((await import('../askAi/loaders/hydrateAskAi')).hydrateAskAi()),
    isMissing: () => !store.getState().askAi.hydrated,
    reconnected: async () => store.dispatch((await import('../askAi/panel/catchUpAfterOutage')).catchUpAfterOutage()),
  },
  {
    name: 'loadTasksConfig',
    run: async () => store.dispatch((await import('../tasks/loadTasksConfig')).loadTasksConfig()),
    // Any status other than 'failed' doesn't count as missing.
    isMissing: () => selectTasksConfigStatus(store.getState()) === 'failed',
  },
  {
    name: 'reopenSavedTask',
    needsUser: true,
    run: async () => store.dispatch((await import('../tasks/savedTask')).reopenSavedTask()),
  },
];
