/*
 * Holds the rules for a report's draft as pure functions: each change returns a new draft and
 * leaves the old one alone. A draft starts in `newDraft`, gets its context, screenshot and
 * defaults from `prepared`, and then takes changes of kind and files until `canSend` lets it go.
 * `reopened` decides what survives when the dialog is asked for again. Suggestions give way to
 * what the person has entered, which is why the suggested problem type is kept beside the chosen
 * one.
 */
import { translateFormat } from '../foundation/text/translateFormat';
import {
  defaultReportFlags,
  isAllowedAttachmentType,
  isEmailAddress,
  maxAttachmentBytes,
  type OpenContext,
} from './reportHelpers';
import { defaultReportAnswers, type ReportAnswers, type ReportKind, reportKindById } from './reportTables';

export interface Attachment {
  id: string;
  file: File;
}

export type SubmitState =
  | { phase: 'idle' | 'submitting' }
  | { phase: 'sent'; issueId: string | null; logsOmitted: boolean; duplicate: boolean }
  | { phase: 'failed'; message: string };

/** What the dialog holds. It outlives closing, so that nobody loses what they wrote. */
export interface ReportDraft {
  kind: ReportKind;
  answers: ReportAnswers;
  summary: string;
  description: string;
  attachments: Attachment[];
  /** Counts up for good: an id never comes back. */
  attachmentsAdded: number;
  /** Why files of the last pick were not added. */
  attachmentNotices: string[];
  screenshot: File | null;
  includeScreenshot: boolean;
  includeLogs: boolean;
  submitState: SubmitState;
  /** Who reports, when nobody is signed in. */
  contact: { name: string; email: string };
  openContext: OpenContext;
  /** The problem type that was set for the person; one of their own choice stays. */
  suggestedProblemType: string | null;
}

/**
 * What a sent report clears. The contact and the attachment counter are left out on purpose of
 * `reopened`: the person needn't type their name again, and attachment ids go on counting.
 */
const emptyForm = {
  answers: defaultReportAnswers,
  summary: '',
  description: '',
  attachments: [],
  attachmentNotices: [],
  includeScreenshot: false,
  submitState: { phase: 'idle' },
} satisfies Partial<ReportDraft>;

export const newDraft = (kind: ReportKind): ReportDraft => ({
  ...emptyForm,
  kind,
  attachmentsAdded: 0,
  screenshot: null,
  includeLogs: reportKindById(kind).logsByDefault,
  contact: { name: '', email: '' },
  openContext: { signedIn: true, recentCrash: false },
  suggestedProblemType: null,
});

/**
 * 'general' counts as untouched even when the person picked it. With no suggestion, null equals no
 * problem type, so only 'general' passes.
 */
const isUntouched = ({ answers, suggestedProblemType }: ReportDraft): boolean =>
  answers.problemType === 'general' || answers.problemType === suggestedProblemType;

const hasText = (text: string) => text.trim() !== '';

/**
 * Spaces alone are no text. The kind, the severity and the switches don't make a draft present,
 * but a problem type of the person's own does.
 */
export const isDraftPresent = (draft: ReportDraft): boolean =>
  hasText(draft.summary) || hasText(draft.description) || draft.attachments.length > 0 || !isUntouched(draft);

/**
 * A problem needs a severity, a question needs nothing, and the remaining kind needs both its type
 * and its importance.
 */
function answersComplete({ kind, answers }: ReportDraft): boolean {
  if (kind === 'problem') return answers.severity !== '';
  return kind === 'question' || (answers.ideaType !== '' && answers.importance !== '');
}

/**
 * A blank address isn't invalid here, yet `canSend` still refuses it when nobody is signed in.
 */
export const isContactEmailInvalid = ({ contact }: ReportDraft): boolean =>
  hasText(contact.email) && !isEmailAddress(contact.email);

export function canSend(draft: ReportDraft, signedIn: boolean): boolean {
  const contactComplete = signedIn || (hasText(draft.contact.name) && isEmailAddress(draft.contact.email));
  const isWritten = hasText(draft.summary) && hasText(draft.description);
  // The phase check keeps a report that is under way from being sent a second time.
  return isWritten && answersComplete(draft) && contactComplete && draft.submitState.phase !== 'submitting';
}

/** The dialog is asked for again: a sent report has made room for the next one, a failed one can go on. */
export function reopened(draft: ReportDraft, kind: ReportKind): ReportDraft {
  const { phase } = draft.submitState;
  // The order of the spreads matters: the empty form has to come after the draft to overwrite it.
  if (phase === 'sent') return { ...draft, ...emptyForm, kind };
  // A running submission keeps its phase, so reopening doesn't make it sendable again.
  return { ...draft, kind, submitState: phase === 'failed' ? { phase: 'idle' } : draft.submitState };
}

interface Preparation {
  openContext: OpenContext;
  screenshot: File | null;
  /** The address that the person is known by, when they aren't signed in. */
  knownEmail: string;
}

export function prepared(draft: ReportDraft, { openContext, screenshot, knownEmail }: Preparation): ReportDraft {
  const { problemType, ...flags } = defaultReportFlags(draft.kind, openContext);
  // The known address fills only a blank field, and never replaces what was typed.
  const isNewEmail = !openContext.signedIn && !hasText(draft.contact.email) && isEmailAddress(knownEmail);
  // The defaults for the problem type apply only to a draft without content, judged before these
  // changes. With a summary already written, the spread of false adds nothing and the answers
  // stay.
  return {
    ...draft,
    openContext,
    screenshot,
    includeLogs: flags.includeLogs,
    includeScreenshot: flags.includeScreenshot && screenshot !== null,
    contact: isNewEmail ? { ...draft.contact, email: knownEmail } : draft.contact,
    ...(!isDraftPresent(draft) && {
      answers: { ...draft.answers, problemType: problemType ?? 'general' },
      suggestedProblemType: problemType,
    }),
  };
}

/**
 * Reads the context that `prepared` has stored, so that has to run first. The log switch goes back
 * to the new kind's default, while text and files stay.
 */
export function withKind(draft: ReportDraft, kind: ReportKind): ReportDraft {
  const { problemType, includeLogs } = defaultReportFlags(kind, draft.openContext);
  const changed = { ...draft, kind, includeLogs };
  // A kind without a suggestion, or a type that the person chose, leaves the answers alone.
  if (!problemType || !isUntouched(draft)) return changed;
  return { ...changed, answers: { ...draft.answers, problemType }, suggestedProblemType: problemType };
}

/**
 * The type comes first because the size limit depends on it. A file of exactly the limit passes.
 */
function refusalOf({ name, type, size }: File): string | null {
  if (!isAllowedAttachmentType(type)) return translateFormat('report_issue_file_type_refused', { name });
  return size > maxAttachmentBytes(type) ? translateFormat('report_issue_file_too_large', { name }) : null;
}

/**
 * One refused file doesn't stop the others, and each pick starts its notices afresh. With the
 * counter at 2 and the second of three files refused, the new ids are attachment-3 and
 * attachment-4, and the counter ends at 4.
 */
export function withFiles(draft: ReportDraft, files: readonly File[]): ReportDraft {
  const attachments = [...draft.attachments];
  const attachmentNotices: string[] = [];
  let { attachmentsAdded } = draft;
  for (const file of files) {
    const refusal = refusalOf(file);
    if (refusal) attachmentNotices.push(refusal);
    else attachments.push({ id: `attachment-${++attachmentsAdded}`, file });
  }
  return { ...draft, attachments, attachmentsAdded, attachmentNotices };
}

/**
 * The counter stays as it is, so the id of a removed file isn't given to the next one.
 */
export const withoutAttachment = (draft: ReportDraft, id: string): ReportDraft => ({
  ...draft,
  attachments: draft.attachments.filter((attachment) => attachment.id !== id),
});
