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

/** The content of the report dialog. It is kept while the dialog is closed. */
export interface ReportDraft {
  /** The user who has started the report. Null when nobody was signed in. */
  account: string | null;
  kind: ReportKind;
  answers: ReportAnswers;
  summary: string;
  description: string;
  attachments: Attachment[];
  /** Counts all files that were ever added, including removed ones, so that each file gets a unique ID. */
  attachmentsAdded: number;
  /** Error messages about the files that were rejected when the user last added files. */
  attachmentNotices: string[];
  screenshot: File | null;
  includeScreenshot: boolean;
  includeLogs: boolean;
  submitState: SubmitState;
  /** Name and email address of a reporter who is not signed in. */
  contact: { name: string; email: string };
  openContext: OpenContext;
  /**
   * The kind of problem that was selected automatically. If the user has chosen another kind, the app doesn't change it
   * any more.
   */
  suggestedProblemType: string | null;
}

const emptyForm = {
  answers: defaultReportAnswers,
  summary: '',
  description: '',
  attachments: [],
  attachmentNotices: [],
  includeScreenshot: false,
  submitState: { phase: 'idle' },
} satisfies Partial<ReportDraft>;

export const newDraft = (kind: ReportKind, account: string | null = null): ReportDraft => ({
  ...emptyForm,
  account,
  kind,
  attachmentsAdded: 0,
  screenshot: null,
  includeLogs: reportKindById(kind).logsByDefault,
  contact: { name: '', email: '' },
  openContext: { signedIn: true, recentCrash: false },
  suggestedProblemType: null,
});

const isUntouched = ({ answers, suggestedProblemType }: ReportDraft): boolean =>
  answers.problemType === 'general' || answers.problemType === suggestedProblemType;

const hasText = (text: string) => text.trim() !== '';

export const isDraftPresent = (draft: ReportDraft): boolean =>
  hasText(draft.summary) || hasText(draft.description) || draft.attachments.length > 0 || !isUntouched(draft);

type Need = [labelKey: string, given: string];

const neededAnswers: Record<ReportKind, (answers: ReportAnswers) => Need[]> = {
  problem: ({ severity }) => [['report_issue_severity_label', severity]],
  question: () => [],
  idea: ({ ideaType, importance }) => [
    ['report_issue_idea_type_label', ideaType],
    ['report_issue_importance_label', importance],
  ],
};

export const isContactEmailInvalid = ({ contact }: ReportDraft): boolean =>
  hasText(contact.email) && !isEmailAddress(contact.email);

const neededContact = ({ name, email }: ReportDraft['contact']): Need[] => [
  ['report_issue_your_name', name],
  ['report_issue_your_email', isEmailAddress(email) ? email : ''],
];

/**
 * Returns the required fields that are empty or contain an invalid email address, as translation keys in the order of
 * the form.
 */
export function missingFields({ kind, answers, summary, description, contact }: ReportDraft, signedIn: boolean) {
  const needed: Need[] = [
    ...(signedIn ? [] : neededContact(contact)),
    [reportKindById(kind).summaryLabelKey, summary],
    ['report_issue_description_label', description],
    ...neededAnswers[kind](answers),
  ];
  return needed.filter(([, given]) => !hasText(given)).map(([labelKey]) => labelKey);
}

export const canSend = (draft: ReportDraft, signedIn: boolean): boolean =>
  missingFields(draft, signedIn).length === 0 && draft.submitState.phase !== 'submitting';

/**
 * Returns the draft if it belongs to this user or was written before the sign-in. Otherwise, returns an empty draft.
 */
export function ownDraft(draft: ReportDraft, account: string | null): ReportDraft {
  if (account === draft.account) return draft;
  return draft.account === null ? { ...draft, account } : newDraft(draft.kind, account);
}

/**
 * Returns the draft for opening the dialog again. It is empty if the last report was sent. Otherwise, only the error
 * message is removed.
 */
export function reopened(draft: ReportDraft, kind: ReportKind): ReportDraft {
  const { phase } = draft.submitState;
  if (phase === 'sent') return { ...draft, ...emptyForm, kind };
  return { ...draft, kind, submitState: phase === 'failed' ? { phase: 'idle' } : draft.submitState };
}

interface Preparation {
  openContext: OpenContext;
  screenshot: File | null;
  /** Email address from the sign-in page, proposed to a reporter who is not signed in. */
  knownEmail: string;
}

export function prepared(draft: ReportDraft, { openContext, screenshot, knownEmail }: Preparation): ReportDraft {
  const { problemType, ...flags } = defaultReportFlags(draft.kind, openContext);
  const isNewEmail = !openContext.signedIn && !hasText(draft.contact.email) && isEmailAddress(knownEmail);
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

export function withKind(draft: ReportDraft, kind: ReportKind): ReportDraft {
  const { problemType, includeLogs } = defaultReportFlags(kind, draft.openContext);
  const changed = { ...draft, kind, includeLogs };
  if (!problemType || !isUntouched(draft)) return changed;
  return { ...changed, answers: { ...draft.answers, problemType }, suggestedProblemType: problemType };
}

function refusalOf({ name, type, size }: File): string | null {
  if (!isAllowedAttachmentType(type)) return translateFormat('report_issue_file_type_refused', { name });
  return size > maxAttachmentBytes(type) ? translateFormat('report_issue_file_too_large', { name }) : null;
}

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

export const withoutAttachment = (draft: ReportDraft, id: string): ReportDraft => ({
  ...draft,
  attachments: draft.attachments.filter((attachment) => attachment.id !== id),
});
