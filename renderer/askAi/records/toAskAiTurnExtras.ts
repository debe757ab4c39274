/*
 * Reads the metadata of an answer and builds the extras shown with it: sources, follow-up buttons,
 * interactive components, confirmation requests and feedback. The metadata is flattened first,
 * then small readers each take one part of it and return null, an empty list or an empty object if
 * that part is unusable. Fields without a value are left out of the result, so a damaged part
 * doesn't cost the answer its other extras. The reply to a confirmed action or a submitted form
 * goes through the same readers.
 */
import {
  eachOf,
  filledTextOrNull as filledText,
  isPayload,
  oneOf,
  type Payload,
} from '../../server/chatAdapters/valueRules';
import type {
  AskAiActionResult,
  AskAiComponent,
  AskAiConfirmation,
  AskAiFeedbackDetails,
  AskAiFollowUp,
  AskAiProvenance,
  AskAiSource,
  AskAiTurnExtras,
  AskAiUiResponse,
} from './askAiRecords';
import { flattenMetadata } from './flattenMetadata';
import { omitNullish } from './omitNullish';
import { isAppPath, safeAnswerLink } from './safeAnswerLink';

const MOST_SOURCES = 10;
const MOST_FOLLOW_UPS = 4;
const CONFIRMATIONS = ['confirmation_prompt', 'diff_confirmation_prompt'];

/**
 * Unlike `filledText`, this keeps an empty string.
 */
const anyText = (value: unknown) => (typeof value === 'string' ? value : null);
const anyNumber = (value: unknown) => (typeof value === 'number' ? value : null);
const onlyTrue = (value: unknown) => (value === true ? true : null);
/**
 * Turns an empty list into null, so that `omitNullish` leaves the whole field out.
 */
const filled = <Item>(list: Item[]): Item[] | null => (list.length > 0 ? list : null);
const isEmpty = (record: object) => Object.keys(record).length === 0;

/**
 * Prefers a path within the app. An address in `url` is ignored, even if it passed
 * `safeAnswerLink`, and a path in `external_url` is ignored too. Each field can therefore only
 * supply its own type of link.
 */
function sourceLink({ url, external_url: external }: Payload): string | null {
  const path = safeAnswerLink(url);
  if (path && isAppPath(path)) return path;
  const address = safeAnswerLink(external);
  return address && !isAppPath(address) ? address : null;
}

export function toAskAiSource(value: unknown): AskAiSource | null {
  const title = isPayload(value) && filledText(value.title);
  if (!isPayload(value) || !title) return null;
  const marker = filledText(value.marker);
  const updatedAt = filledText(value.updated_at);
  // Entries without text give null here. The warning flag has to be exactly true, so text such as
  // "true" doesn't turn an entry into a warning.
  const trustLine = eachOf(value.trust_line, (entry) => {
    const text = isPayload(entry) && filledText(entry.text);
    return text ? { text, warning: (entry as Payload).warning === true } : null;
  });
  // Only the title is required. A marker has to be digits in brackets: "[3]" is kept, while "3"
  // and "[a]" are left out. A date that `Date.parse` can't read is left out, and the applies label
  // is used only if the server explicitly says that the source doesn't apply to the user.
  return {
    title,
    ...omitNullish({
      href: sourceLink(value),
      marker: marker && /^\[\d+\]$/.test(marker) ? marker : null,
      excerpt: filledText(value.excerpt),
      trustLine: filled(trustLine),
      changedSince: onlyTrue(value.changed_since),
      updatedAt: updatedAt && !Number.isNaN(Date.parse(updatedAt)) ? updatedAt : null,
      appliesLabel: value.applies_to_you === false ? filledText(value.applies_label) : null,
      languageLabel: filledText(value.language_label),
    }),
  };
}

function toProvenance(value: unknown): AskAiProvenance | null {
  if (!isPayload(value)) return null;
  // The list is cut after the conversion, so sources without a title don't use up any of the ten
  // places.
  const provenance = omitNullish({
    kind: filledText(value.kind),
    citation_count: anyNumber(value.citation_count),
    verified_count: anyNumber(value.verified_count),
    sources: filled(eachOf(value.sources, toAskAiSource).slice(0, MOST_SOURCES)),
  });
  return isEmpty(provenance) ? null : provenance;
}

/**
 * Accepts two types of buttons. One asks another question and needs a prompt and a contextual row.
 * The other opens a page and needs a path within the app. A button with a different action ends up
 * without `href` and gives null.
 */
function toFollowUp(button: unknown, isContextual: boolean): AskAiFollowUp | null {
  if (!isPayload(button) || !isPayload(button.args)) return null;
  const label = filledText(button.label);
  if (!label) return null;
  if (button.action === 'ask_follow_up') {
    const prompt = filledText(button.args.prompt);
    return isContextual && prompt ? { kind: 'follow_up', label, prompt } : null;
  }
  const href = button.action === 'turbo_visit' ? safeAnswerLink(button.args.url) : null;
  if (!href || !isAppPath(href)) return null;
  return { kind: button.kind === 'resource' ? 'resource' : 'action', label, href };
}

function toFollowUps(row: unknown): AskAiFollowUp[] {
  if (!isPayload(row) || row.type !== 'button_row' || !isPayload(row.props)) return [];
  const isContextual = row.props.contextual === true;
  // Cuts after the conversion. For example, if one of six buttons is unusable, five remain and the
  // first four are shown.
  return eachOf(row.props.buttons, (button) => toFollowUp(button, isContextual)).slice(0, MOST_FOLLOW_UPS);
}

function toComponent(value: unknown): AskAiComponent | null {
  if (!isPayload(value) || typeof value.type !== 'string') return null;
  // Lifts the contents of `props` to the top level. The component's own fields are spread later
  // and win: a title "A" in `props` and a title "B" beside it give "B". A `type` inside `props`
  // can't replace the real one either.
  const { props, ...own } = value;
  return { ...(isPayload(props) && props), ...own, type: value.type };
}

/** Reads the interactive parts of an answer, such as charts and forms. Null when the answer has no `ui_response`. */
function toAskAiUiResponse(value: unknown): AskAiUiResponse | null {
  // `toAskAiTurnExtras` passes facts that are already flattened, so flattening them a second time
  // must not lose `ui_response`.
  const response = flattenMetadata(value).ui_response;
  if (!isPayload(response)) return null;
  return omitNullish({
    kind: filledText(response.kind),
    components: Array.isArray(response.components) ? eachOf(response.components, toComponent) : null,
    fallback_text: filledText(response.fallback_text),
  });
}

function toConfirmation(facts: Payload, response: AskAiUiResponse | null): AskAiConfirmation | null {
  // Takes the first confirmation component that has an ID. One without an ID is skipped, because
  // the decision couldn't be sent to the server.
  const prompt = response?.components?.find(
    ({ type, confirmation_id: id }) => CONFIRMATIONS.includes(type) && filledText(id),
  );
  // If there is no such component, the ID can still come from the metadata itself. The
  // confirmation then has no message or labels.
  const confirmationId = filledText((prompt ?? facts).confirmation_id);
  if (!confirmationId) return null;
  // Only an explicit false in `confirmation_pending` marks the request as expired. If the field is
  // missing, the request stays open.
  return {
    confirmationId,
    ...(prompt &&
      omitNullish({
        message: filledText(prompt.message),
        rationale: filledText(prompt.rationale),
        destructive: onlyTrue(prompt.destructive),
        confirmLabel: filledText(prompt.confirm_label) ?? filledText(prompt.action_label),
        cancelLabel: filledText(prompt.cancel_label),
      })),
    ...(facts.confirmation_pending === false && { resolved: 'expired' }),
  };
}

function toFeedback(value: unknown): Pick<AskAiTurnExtras, 'feedback' | 'feedbackDetails'> {
  const feedback = isPayload(value) ? oneOf(['up', 'down'], value.rating) : null;
  if (!isPayload(value) || !feedback) return {};
  // An empty comment is kept, because `anyText` accepts it. Details are left out only if neither
  // field is text.
  const details: AskAiFeedbackDetails = omitNullish({ reason: anyText(value.reason), comment: anyText(value.comment) });
  return { feedback, ...(!isEmpty(details) && { feedbackDetails: details }) };
}

/** Reads the additional data of an answer, from the history or from the end of a stream. */
export function toAskAiTurnExtras(metadata: unknown): AskAiTurnExtras {
  const facts = flattenMetadata(metadata);
  const agent = filledText(facts.agent_domain) ?? filledText(facts.agent);
  const provenance = toProvenance(facts.provenance);
  const response = toAskAiUiResponse(facts);
  // Either sign is enough to make the answer uncorrectable below, even if the server doesn't send
  // `correctable`.
  const isComputed = provenance?.kind === 'computed' || facts.source === 'external_assistant';
  const isFeedbackOff = facts.feedback_allowed === false || filledText(facts.tool_confirmation_id) !== null;
  // `correctable` and `feedbackAllowed` are set only when they are false, so code that reads them
  // must not take a missing field for a refusal. A response without components is left out, but it
  // was still passed to `toConfirmation`, which can then use the ID from the metadata.
  return {
    ...omitNullish({
      turnId: filledText(facts.turn_id),
      agentDomain: agent === 'multi_agent' ? null : agent,
      provenance,
      followUps: filled(toFollowUps(facts.follow_ups)),
      uiResponse: response?.components?.length ? response : null,
      confirmation: toConfirmation(facts, response),
      escalationOffer: onlyTrue(facts.escalation_offer),
    }),
    ...((facts.correctable === false || isComputed) && { correctable: false }),
    ...(isFeedbackOff && { feedbackAllowed: false }),
    ...toFeedback(facts.answer_feedback),
  };
}

/** Reads a confirmation request that the server has sent only as text, without an interactive component. */
function toBareConfirmation({ id, summary, destructive }: Payload): AskAiConfirmation | null {
  const confirmationId = filledText(id);
  if (!confirmationId) return null;
  return { confirmationId, ...omitNullish({ message: filledText(summary), destructive: onlyTrue(destructive) }) };
}

/**
 * Reads what the assistant shows after the user has confirmed an action or submitted a form. Null when it shows
 * nothing.
 */
export function toAskAiNextTurn(value: unknown): AskAiActionResult | null {
  if (!isPayload(value)) return null;
  const { ui_response: response, requires_confirmation: mustConfirm, confirmation: asked } = value;
  // Passes on only `ui_response`, so other fields of the reply, such as a turn ID, can't get into
  // the result.
  const { uiResponse, confirmation } = isPayload(response) ? toAskAiTurnExtras({ ui_response: response }) : {};
  const bare = mustConfirm === true && isPayload(asked) ? toBareConfirmation(asked) : null;
  // A confirmation from a component comes first, as it can have a rationale and button labels that
  // the bare one lacks.
  const next = omitNullish({ uiResponse, confirmation: confirmation ?? bare });
  return isEmpty(next) ? null : next;
}
