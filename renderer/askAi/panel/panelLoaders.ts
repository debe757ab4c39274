/*
 * Fetches the panel's agents, help and prompts from the server and puts them into the store. The
 * exported loaders all go through `load`, which needs a session token, converts the untyped
 * response and dispatches the result only if the same sign-in check still holds. A failed load is
 * logged; only the prompts also tell the store that they are loading or have failed.
 */
import type { Action } from '@reduxjs/toolkit';
import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { eachOf, filledTextOrNull, isPayload, nonBlankOrNull } from '../../server/chatAdapters/valueRules';
import { requireResponse } from '../../server/requireResponse';
import type { AskAiAgent, AskAiHelpAgent } from '../records/askAiRecords';
import { toAskAiPrompt } from '../records/toAskAiThread';
import { getAskAiHelp, listAskAiAgents, listAskAiPrompts } from '../service/library';
import { askAiActions } from '../state/askAiSlice';

const MOST_EXAMPLES = 3;

/**
 * An agent without an alias or a name becomes null. Description and icon are optional: if one is
 * missing, its key is left out instead of being set to null.
 */
function toAgent(value: unknown): AskAiAgent | null {
  if (!isPayload(value)) return null;
  const alias = filledTextOrNull(value.alias);
  const name = filledTextOrNull(value.name);
  const description = filledTextOrNull(value.description);
  const icon = filledTextOrNull(value.icon);
  return alias && name ? { alias, name, ...(description && { description }), ...(icon && { icon }) } : null;
}

function toHelpAgent(value: unknown): AskAiHelpAgent | null {
  const name = isPayload(value) && filledTextOrNull(value.name);
  if (!isPayload(value) || !name) return null;
  // The limit applies after conversion, so five converted questions leave the first three.
  const exampleQuestions = eachOf(value.example_questions, nonBlankOrNull).slice(0, MOST_EXAMPLES);
  const slug = filledTextOrNull(value.slug);
  const icon = filledTextOrNull(value.icon);
  return exampleQuestions.length > 0 ? { name, exampleQuestions, ...(slug && { slug }), ...(icon && { icon }) } : null;
}

/** Loads one kind of data for the panel, such as the agents. After an error, the old data stays. */
const load =
  <Result>(
    name: string,
    read: (token: string) => Promise<Result>,
    take: (result: NonNullable<Result>) => Action,
    onFailure?: () => Action,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return;
    // Created before the request, so that the check covers the whole time spent waiting.
    const stillSignedIn = whileSignedIn(getState);
    try {
      const result = requireResponse(await read(token));
      if (stillSignedIn()) dispatch(take(result));
    } catch (failure) {
      // A failure after sign-out is neither logged nor dispatched. Errors thrown while converting
      // the result end up here too.
      if (!stillSignedIn()) return;
      log.warn('[askAi/panel]', `${name} load failed`, describeFailure(failure));
      if (onFailure) dispatch(onFailure());
    }
  };

export const loadAskAiAgentsAsync = () =>
  load('agents', listAskAiAgents, ({ agents }) => askAiActions.askAiAgentsLoaded(eachOf(agents, toAgent)));

export const loadAskAiHelpAsync = () =>
  load('help', getAskAiHelp, ({ agents }) => askAiActions.askAiHelpLoaded(eachOf(agents, toHelpAgent)));

export const loadAskAiPromptsAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  // `load` returns silently without a token, so without this check the prompts would stay marked
  // as loading.
  if (!selectSessionId(getState())) return;
  dispatch(askAiActions.askAiPromptsLoading());
  await dispatch(
    load(
      'prompts',
      listAskAiPrompts,
      ({ prompts, truncated }) =>
        askAiActions.askAiPromptsLoaded({ prompts: eachOf(prompts, toAskAiPrompt), truncated: truncated === true }),
      askAiActions.askAiPromptsFailed,
    ),
  );
};
