/*
 * Turns the collected data of a report into the object that is sent to the support service. The
 * same facts go out in two forms: as a readable description made of titled blocks, and as separate
 * properties in category_data and technical_context. Helpers return '' for anything unknown, and
 * the next step filters it out, so the text has no empty lines or blocks for missing data. The
 * functions only read their input.
 */
import type { getCapturedErrors } from '../foundation/errorCapture';
import type { UploadedFile } from './issueReportService';
import { reportIssueFields, reportIssueTitle, sanitizeRecentErrors } from './reportHelpers';
import { type ReportAnswers, type ReportKind, reportKindById } from './reportTables';

/** All data of a report. Unknown texts are empty. */
export interface CaseInput {
  kind: ReportKind;
  answers: ReportAnswers;
  summary: string;
  description: string;
  /**
   * Used in the report's title: the kind of problem, such as a crash, or for other reports the kind of report, such as
   * an idea.
   */
  typeLabel: string;
  reporterName: string;
  reporterEmail: string;
  reporterRole: string;
  reporterUserId: string;
  signedIn: boolean;
  noWorkspace: boolean;
  appVersion: string;
  osName: string;
  osVersion: string;
  userAgent: string;
  tenantDomain: string;
  /**
   * Ready-made lines, which go into the Environment block as they are.
   */
  systemStats: string[];
  /**
   * Together with the attachment this tells apart logs that weren't wanted and logs that got lost.
   * If they were requested but the attachment is null, the description says so.
   */
  logsRequested: boolean;
  /**
   * The uploaded logs. Files added by the user are in userAttachments.
   */
  attachment: UploadedFile | null;
  userAttachments: UploadedFile[];
  recentErrors: ReturnType<typeof getCapturedErrors>;
  surface: string;
  locale: string;
  timeZone: string;
  featureFlags: string[];
  /**
   * Counts the dumps that were found, whether or not they could be attached.
   */
  crashDumpCount: number;
  crashDumpsTooLarge: boolean;
  crashDumpsAttached: boolean;
  crashReasons: string[];
}

/**
 * Returns '' for a blank value, which block() drops. A value of ' high ' with the label 'Severity'
 * becomes 'Severity: high'.
 */
const line = (label: string, value: string): string => (value.trim() ? `${label}: ${value.trim()}` : '');

/**
 * The type of a problem has no line here, because its label is already used for the title and in
 * category_data.
 */
function answerLines({ kind, answers }: CaseInput): string[] {
  if (kind === 'question') return [line('Already tried', answers.tried)];
  if (kind === 'problem') return [line('Severity', answers.severity), line('Happens', answers.frequency)];
  return [
    line('Type', answers.ideaType),
    line('Importance', answers.importance),
    line('Who benefits', answers.audience),
  ];
}

function contextLines(input: CaseInput): string[] {
  return [
    input.signedIn ? '' : 'Signed in: no (reporter typed their own name and email)',
    input.noWorkspace ? 'Workspace: none known — filed before signing in to one' : '',
    line('Surface', input.surface),
    line('Feature flags', input.featureFlags.join(', ')),
    line('Locale', input.locale),
    line('Time zone', input.timeZone),
  ];
}

/**
 * Says what became of the crash dumps. For two dumps it gives 'Crash dumps: 2 attached', or '2
 * found' with the reason why they are absent. Being too large is checked first and takes
 * precedence over the attached flag. No dumps give no line.
 */
function dumpLine({ crashDumpCount, crashDumpsTooLarge, crashDumpsAttached }: CaseInput): string {
  if (crashDumpCount === 0) return '';
  if (!crashDumpsTooLarge && crashDumpsAttached) return `Crash dumps: ${crashDumpCount} attached`;
  const reason = crashDumpsTooLarge ? 'too large to attach' : 'but the upload was refused';
  return `Crash dumps: ${crashDumpCount} found, ${reason} — ask the reporter for them`;
}

/**
 * A block without any known line disappears completely, including its separator and title.
 */
function block(title: string, lines: string[]): string {
  const known = lines.filter(Boolean);
  return known.length > 0 ? ['---', `${title}:`, ...known].join('\n') : '';
}

const missingLogs =
  '---\n(The reporter asked to include app logs, but the log upload failed — most likely a connectivity problem at the moment of reporting.)';

/**
 * The user's own words come first, then the blocks, with an empty line between the parts. A report
 * with just a description and a locale has two parts: the text, and a Context block with a single
 * line.
 */
function buildReportDescription(input: CaseInput): string {
  return [
    input.description.trim(),
    block('Details', answerLines(input)),
    block('Context', contextLines(input)),
    block('Environment', input.systemStats),
    block('Crash', [line('Renderer crash reasons', input.crashReasons.join(', ')), dumpLine(input)]),
    input.logsRequested && !input.attachment ? missingLogs : '',
  ]
    .filter(Boolean)
    .join('\n\n');
}

/**
 * Uses || so that an unanswered question, which is '', gets the default too. A problem without a
 * severity is 'high', an idea without an importance is 'medium', and a question is always
 * 'medium'.
 */
const priorityOf = ({ kind, answers }: CaseInput): string =>
  ({ problem: answers.severity || 'high', idea: answers.importance || 'medium', question: 'medium' })[kind];

/**
 * JSON leaves out properties that are undefined, so an empty list doesn't appear there at all.
 */
const orNothing = <Item>(list: Item[]): Item[] | undefined => (list.length > 0 ? list : undefined);

/**
 * Optional facts become undefined when they are empty, but logs_attached and crash_dump_count are
 * always set, even to false and 0. signed_in appears only as false. The properties from
 * reportIssueFields are spread after the problem type and before the rest, so on equal names the
 * later ones win. The logs come last among the attachments.
 */
export function buildIssueReport(input: CaseInput) {
  const { kind, answers, typeLabel } = input;
  const osVersion = `${input.osName} ${input.osVersion}`;
  return {
    title: reportIssueTitle(typeLabel, input.summary, input.description),
    description: buildReportDescription(input),
    category: reportKindById(kind).category,
    priority: priorityOf(input),
    issue_url: 'vuzirodez-desktop://title-bar/report-issue',
    category_data: {
      platform: 'desktop',
      help_kind: kind,
      ...(kind === 'problem' && { problem_type: answers.problemType, problem_type_label: typeLabel }),
      ...reportIssueFields(kind, answers),
      app_version: input.appVersion,
      os_version: osVersion,
      tenant_domain: input.tenantDomain,
      signed_in: input.signedIn ? undefined : false,
      no_workspace: input.noWorkspace || undefined,
      logs_attached: Boolean(input.attachment),
      surface: input.surface || undefined,
      feature_flags: orNothing(input.featureFlags),
      locale: input.locale || undefined,
      time_zone: input.timeZone || undefined,
      crash_dump_count: input.crashDumpCount,
      crash_dumps_too_large: input.crashDumpsTooLarge || undefined,
      crash_reasons: orNothing(input.crashReasons),
      claimed_reporter_user_id: input.reporterUserId || undefined,
    },
    technical_context: {
      userAgent: input.userAgent,
      appVersion: input.appVersion,
      osVersion,
      ...sanitizeRecentErrors(input.recentErrors),
    },
    reporter_name: input.reporterName || undefined,
    reporter_email: input.reporterEmail || undefined,
    reporter_role: input.reporterRole || undefined,
    attachments: orNothing([...input.userAttachments, ...(input.attachment ? [input.attachment] : [])]),
  };
}
