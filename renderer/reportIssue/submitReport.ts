/*
 * Turns a report draft into an issue on the server and returns the next state of the dialog.
 * `submitReport` picks the server address and converts errors into a `failed` state; `fileReport`
 * does the work in a fixed order: user files first, then diagnostics, then the report itself,
 * which refers to the uploaded files. A failed user file stops the submission, while a missing log
 * or crash file doesn't. The module remembers the title and description of an unconfirmed report
 * until the server answers or the session ends, so that a retry sends the same words.
 */
import type { AuthState } from '../auth/authSlice';
import { getCapturedErrors } from '../foundation/errorCapture';
import { getAppVersion } from '../foundation/identity/appIdentity';
import { webHost } from '../foundation/identity/discovery';
import { log } from '../foundation/log/log';
import { atSessionEnd } from '../foundation/session/sessionLife';
import { getOsName, getOsVersion, getSystemInfoLines } from '../foundation/systemInfo';
import { translateFormat } from '../foundation/text/translateFormat';
import { translator } from '../foundation/text/translator';
import { repeatUntilKnown } from '../server/lostResponses/sendUntilKnown';
import { buildIssueReport, type CaseInput } from './buildIssueReport';
import { collectCrashInfo, noCrashes, recordDumpsReported } from './diagnostics/collectCrashInfo';
import { collectLogBundle } from './diagnostics/collectLogBundle';
import { forgetPageCrashes } from './diagnostics/pageCrashes';
import { readWindowRaiseTrace } from './diagnostics/readWindowRaiseTrace';
import { IssueReportError } from './IssueReportError';
import { issueReportService, type UploadedFile } from './issueReportService';
import type { ReportDraft, SubmitState } from './reportDraft';
import { currentSurface, featureFlagList, localTimeZone, normalizeBaseUrl, stringField } from './reportHelpers';
import { problemTypes, reportKindById } from './reportTables';

const TAG = '[ReportIssue]';

/**
 * Null as input means that there is nothing to upload, and gives null. Null for an actual file
 * means that its upload failed.
 */
type Upload = (file: File | null) => Promise<UploadedFile | null>;
const isUploaded = (file: UploadedFile | null): file is UploadedFile => file !== null;

/**
 * Uploads the screenshot and the user's files. Continues after an error, so that the message can list all failed files.
 */
async function uploadFiles({ includeScreenshot, screenshot, attachments }: ReportDraft, upload: Upload) {
  const uploaded: UploadedFile[] = [];
  const failed: string[] = [];
  const files = attachments.map(({ file }) => file);
  // The screenshot comes first, if there is one and the user has left it included.
  for (const file of includeScreenshot && screenshot ? [screenshot, ...files] : files) {
    const stored = await upload(file);
    if (stored) uploaded.push(stored);
    else failed.push(file.name);
  }
  return { uploaded, failed };
}

/** Uploads the logs and crash data. One file after the other, because each can have several megabytes. */
async function uploadDiagnostics(upload: Upload) {
  const logs = await upload(await collectLogBundle());
  const crashes = await collectCrashInfo();
  const dumps = await upload(crashes.file);
  const trace = await upload(await readWindowRaiseTrace());
  return { logs, crashes, dumps, trace };
}

/**
 * Has the same shape as the result of `uploadDiagnostics`, so that `fileReport` needs no separate
 * path when the user sends no logs.
 */
const noDiagnostics = { logs: null, crashes: noCrashes, dumps: null, trace: null };

function typeLabelOf({ kind, answers }: ReportDraft): string {
  if (kind !== 'problem') return translator.__(reportKindById(kind).labelKey);
  // An unanswered or unknown problem type counts as the first entry of the table.
  const type = problemTypes.find(({ value }) => value === answers.problemType) ?? problemTypes[0];
  return translator.__(type.labelKey);
}

/**
 * Signed-out users are identified by what they typed in the form, signed-in users by their
 * account. If the account has no email, the user name takes its place.
 */
function reporterOf({ contact }: ReportDraft, auth: AuthState) {
  if (!auth.isLoggedIn) {
    const [reporterName, reporterEmail] = [contact.name.trim(), contact.email.trim()];
    return { reporterName, reporterEmail, reporterRole: '', reporterUserId: '' };
  }
  return {
    reporterName: auth.currentUserName,
    reporterEmail: stringField(auth.user, 'email') ?? auth.username,
    reporterRole: stringField(auth.user, 'role') ?? '',
    reporterUserId: String(auth.currentUserId),
  };
}

/**
 * Read anew at each submission, so a retry can contain other errors and system data than the first
 * attempt.
 */
function surroundings(auth: AuthState) {
  return {
    signedIn: auth.isLoggedIn,
    tenantDomain: auth.domain,
    appVersion: getAppVersion(),
    osName: getOsName(),
    osVersion: getOsVersion(),
    userAgent: navigator.userAgent,
    systemStats: getSystemInfoLines(),
    recentErrors: getCapturedErrors(),
    surface: currentSurface(),
    featureFlags: featureFlagList(),
    locale: navigator.language,
    timeZone: localTimeZone(),
  } satisfies Partial<CaseInput>;
}

function failureText(error: unknown): string {
  // A message from the server is the most specific, so it wins over the general texts. Status 0
  // selects the offline text; other errors get the general one.
  if (error instanceof IssueReportError && error.serverMessage) return error.serverMessage;
  const isOffline = error instanceof IssueReportError && error.status === 0;
  return translator.__(isOffline ? 'report_issue_offline' : 'report_issue_failed');
}

const failure = (message: string): SubmitState => ({ phase: 'failed', message });

/**
 * The last report that the server hasn't confirmed, for example because the response was lost. A retry must have the
 * same title and description, because the server recognises a duplicate by them.
 */
let unconfirmedReport: { words: string; title: string; description: string } | undefined;

atSessionEnd(() => {
  unconfirmedReport = undefined;
});

/**
 * Compares drafts by content, because a retry can pass a new object. Files aren't included: if the
 * user removes an attachment and tries again, it still counts as the same report.
 */
const wordsOf = ({ kind, answers, summary, description }: ReportDraft): string =>
  JSON.stringify([kind, answers, summary, description]);

async function fileReport(draft: ReportDraft, auth: AuthState, base: string): Promise<SubmitState> {
  const { includeLogs } = draft;
  const upload: Upload = async (file) => file && issueReportService.upload(base, file);
  const { uploaded, failed } = await uploadFiles(draft, upload);
  // Checked before the diagnostics are collected, so that no large files are uploaded for a report
  // that isn't sent.
  if (failed.length > 0) {
    return failure(translateFormat('report_issue_attachment_failed', { name: failed.join(', ') }));
  }
  const { logs, crashes, dumps, trace } = includeLogs ? await uploadDiagnostics(upload) : noDiagnostics;
  const report = buildIssueReport({
    ...draft,
    ...reporterOf(draft, auth),
    ...surroundings(auth),
    typeLabel: typeLabelOf(draft),
    noWorkspace: !normalizeBaseUrl(auth.domain),
    logsRequested: includeLogs,
    attachment: logs,
    userAttachments: uploaded,
    crashDumpCount: crashes.count,
    crashDumpsTooLarge: crashes.tooLarge,
    crashDumpsAttached: dumps !== null,
    crashReasons: crashes.reasons,
  });
  const words = wordsOf(draft);
  // Must be determined before the next line stores the current report, otherwise it would be true
  // for every draft.
  const isSentBefore = unconfirmedReport?.words === words;
  if (!isSentBefore) unconfirmedReport = { words, title: report.title, description: report.description };
  // For a repeated draft, these are the words of the first attempt, not those just built.
  const { title, description } = unconfirmedReport ?? report;
  const attachments = [...(report.attachments ?? []), dumps, trace].filter(isUploaded);
  const sent = { ...report, title, description, attachments: attachments.length > 0 ? attachments : undefined };
  // Tells an automatic repeat from a first send. If the first response is lost and the second try
  // reports a duplicate, `tries` is 2 and the user sees no duplicate notice.
  let tries = 0;
  const send = () => {
    tries += 1;
    return issueReportService.create(base, sent);
  };
  const { issueId, duplicateSubmission } = await repeatUntilKnown({ tag: TAG, send });
  // Reached only after the server has answered. If sending throws, the words and the crash records
  // stay for the next attempt.
  unconfirmedReport = undefined;
  if (crashes.reasons.length > 0) forgetPageCrashes();
  if (dumps) recordDumpsReported();
  // True when the user has sent the same report twice. Automatic retries don't count.
  const duplicate = duplicateSubmission && (isSentBefore || tries === 1);
  return { phase: 'sent', issueId, duplicate, logsOmitted: includeLogs && !logs };
}

/** Sends the report. Never rejects, because errors are part of the result. */
export async function submitReport(draft: ReportDraft, auth: AuthState): Promise<SubmitState> {
  // Falls back to the web host if the account has no usable domain, for example before sign-in.
  const base = normalizeBaseUrl(auth.domain) ?? normalizeBaseUrl(webHost());
  if (!base) return failure(translator.__('report_issue_no_domain'));
  try {
    // The `await` is necessary: without it, a rejection would bypass the `catch` below.
    return await fileReport(draft, auth, base);
  } catch (error) {
    log.error(TAG, 'submit failed', error);
    return failure(failureText(error));
  }
}
