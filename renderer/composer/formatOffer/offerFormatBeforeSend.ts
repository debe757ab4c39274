import { composerAssist } from '../../askAi/service/chatOperations';
import { log } from '../../foundation/log/log';
import { hasMarkdownSyntax } from '../../foundation/messageText/messageClassifier';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { storage } from '../../foundation/session/storage';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { formatOfferClosed, formatOfferOpened, formatOfferReady } from '../composerSlice';
import { maxLengthTextBox } from '../draftLength';
import { sameProtectedTokens, sameWords } from './wordDiff';

const FORMAT_OFFER_MIN_CHARS = 600;
const STORAGE_KEY = 'format_offer_modal';
const FORMAT = 'chat_body';

/** The user's decision about a message. `formatted` is the text from Ask AI, or null to send the original text. */
type FormatDecision = { send: false } | { send: true; formatted: string | null };

/** Functions that receive the user's decisions, keyed by the token of the offer. */
const waiting = new Map<number, (decision: FormatDecision) => void>();
let lastToken = 0;

function isTurnedOff(): boolean {
  try {
    return storage.Get(STORAGE_KEY) === 'true';
  } catch {
    return false;
  }
}

function canOffer({ askAi, auth }: RootState, body: string): boolean {
  const isLong = body.trim().length >= FORMAT_OFFER_MIN_CHARS && body.length <= maxLengthTextBox;
  const canFormat = askAi.composerAssistEnabled && askAi.composerCapabilities?.modes.includes('format') === true;
  // There is nothing to offer if the text contains Markdown, because the user has formatted it already.
  return isLong && canFormat && Boolean(auth.sessionId) && !hasMarkdownSyntax(body) && !isTurnedOff();
}

const close =
  (token: number, decision: FormatDecision): AppThunk =>
  (dispatch) => {
    dispatch(formatOfferClosed(token));
    waiting.get(token)?.(decision);
    waiting.delete(token);
  };

/**
 * Returns the text as formatted by Ask AI. Null when there is no response, when nothing needs formatting, or when Ask
 * AI has changed the user's words.
 */
const propose =
  (body: string): AppThunk<Promise<string | null>> =>
  async (_dispatch, getState) => {
    const { askAi, auth } = getState();
    const options = askAi.composerCapabilities?.formats.includes(FORMAT) ? { format: FORMAT } : {};
    try {
      const response = await composerAssist(auth.sessionId, body, 'format', options);
      const { text = '', outcome } = response ?? {};
      const isChanged = (outcome ?? 'changed') === 'changed' && text.trim() !== body.trim();
      const isFit =
        isChanged && text.length <= maxLengthTextBox && sameProtectedTokens(body, text) && sameWords(body, text);
      return isFit ? text : null;
    } catch (failure) {
      log.info('[composer/format-offer]', describeFailure(failure));
      return null;
    }
  };

/** Offers to format a long text. Null when there is nothing to offer, so that the message can be sent immediately. */
export const offerFormatBeforeSend =
  ({ body }: { body: string }): AppThunk<Promise<FormatDecision> | null> =>
  (dispatch, getState) => {
    const state = getState();
    if (!canOffer(state, body)) return null;
    const { formatOffer: open } = state.composer;
    if (open) dispatch(close(open.token, { send: false }));
    lastToken += 1;
    const token = lastToken;
    const decided = new Promise<FormatDecision>((resolve) => {
      waiting.set(token, resolve);
    });
    dispatch(formatOfferOpened(token));
    void dispatch(propose(body)).then((text) => {
      if (!waiting.has(token)) return;
      if (text === null) dispatch(close(token, { send: true, formatted: null }));
      else dispatch(formatOfferReady({ token, text }));
    });
    return decided;
  };

export interface FormatAnswer {
  choice: 'edit' | 'original' | 'formatted';
  dontShowAgain?: boolean;
}

export const answerFormatOffer =
  ({ choice, dontShowAgain = false }: FormatAnswer): AppThunk =>
  (dispatch, getState) => {
    const { formatOffer: open } = getState().composer;
    if (!open) return;
    try {
      if (dontShowAgain) storage.Save(STORAGE_KEY, true);
    } catch {
      // If the storage is full, the user will see the offer again, although they have turned it off.
    }
    const formatted = choice === 'formatted' ? open.text : null;
    dispatch(close(open.token, choice === 'edit' ? { send: false } : { send: true, formatted }));
  };

export function cancelAllFormatOffers(): void {
  for (const resolve of waiting.values()) resolve({ send: false });
  waiting.clear();
}
atSessionEnd(cancelAllFormatOffers);
