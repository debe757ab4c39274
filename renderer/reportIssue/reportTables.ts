/**
 * Holds the choices and size limits of the report form as constant tables that the draft logic and
 * the helpers look up. The entry of a kind determines its labels, its category and whether logs
 * are included at first. Options pair a value for the report with a translation key for the form,
 * so a label can change without affecting the value that is sent.
 */
export type ReportKind = 'problem' | 'question' | 'idea';

/**
 * `satisfies` checks the entries without widening them, so IDs and categories keep their literal
 * types. It doesn't demand an entry for every kind, so add one here when the type grows.
 */
export const reportKinds = [
  {
    id: 'problem',
    labelKey: 'help_kind_problem',
    summaryLabelKey: 'report_issue_summary_problem',
    descriptionHintKey: 'report_issue_description_hint',
    category: 'bug',
    logsByDefault: true,
  },
  {
    id: 'question',
    labelKey: 'help_kind_question',
    summaryLabelKey: 'report_issue_summary_question',
    descriptionHintKey: 'report_issue_description_hint_question',
    category: 'question',
    logsByDefault: false,
  },
  {
    id: 'idea',
    labelKey: 'help_kind_idea',
    summaryLabelKey: 'report_issue_summary_idea',
    descriptionHintKey: 'report_issue_description_hint_idea',
    category: 'feature_request',
    logsByDefault: false,
  },
] as const satisfies ReadonlyArray<{ id: ReportKind; [field: string]: unknown }>;

/**
 * An unknown ID gets the problem entry, which therefore has to stay first in the list.
 */
export const reportKindById = (id: string) => reportKinds.find((kind) => kind.id === id) ?? reportKinds[0];

/** An answer that the user can select in the report form. The support team sees its `value`. */
export interface ReportOption {
  value: string;
  labelKey: string;
}

/**
 * The draft logic and the helpers use `general`, `crash` and `login` as literals, so rename them
 * there too.
 */
export const problemTypes = [
  { value: 'general', labelKey: 'report_issue_type_general' },
  { value: 'crash', labelKey: 'report_issue_type_crash' },
  { value: 'login', labelKey: 'report_issue_type_login' },
  { value: 'sync', labelKey: 'report_issue_type_sync' },
  { value: 'performance', labelKey: 'report_issue_type_performance' },
] as const satisfies readonly ReportOption[];

export const severityOptions: readonly ReportOption[] = [
  { value: 'critical', labelKey: 'report_issue_severity_critical' },
  { value: 'high', labelKey: 'report_issue_severity_high' },
  { value: 'medium', labelKey: 'report_issue_severity_medium' },
  { value: 'low', labelKey: 'report_issue_severity_low' },
];

export const frequencyOptions: readonly ReportOption[] = [
  { value: 'always', labelKey: 'report_issue_frequency_always' },
  { value: 'often', labelKey: 'report_issue_frequency_often' },
  { value: 'sometimes', labelKey: 'report_issue_frequency_sometimes' },
  { value: 'once', labelKey: 'report_issue_frequency_once' },
];

export const ideaTypeOptions: readonly ReportOption[] = [
  { value: 'new_feature', labelKey: 'report_issue_idea_type_new' },
  { value: 'improvement', labelKey: 'report_issue_idea_type_improvement' },
];

/**
 * Shares its values with the severities but has its own labels and is sent in a separate field.
 */
export const importanceOptions: readonly ReportOption[] = [
  { value: 'critical', labelKey: 'report_issue_importance_critical' },
  { value: 'high', labelKey: 'report_issue_importance_high' },
  { value: 'medium', labelKey: 'report_issue_importance_medium' },
  { value: 'low', labelKey: 'report_issue_importance_low' },
];

export const audienceOptions: readonly ReportOption[] = [
  { value: 'everyone', labelKey: 'report_issue_audience_everyone' },
  { value: 'employees', labelKey: 'report_issue_audience_employees' },
  { value: 'managers', labelKey: 'report_issue_audience_managers' },
  { value: 'admin', labelKey: 'report_issue_audience_admin' },
];

/** The answers in a new report. Empty means not answered. */
export const defaultReportAnswers = {
  problemType: 'general',
  severity: '',
  frequency: '',
  tried: '',
  ideaType: '',
  importance: '',
  audience: '',
};
/**
 * Derived from the defaults, so a new answer must get a default first. Each answer is a plain
 * string, not a union of the option values.
 */
export type ReportAnswers = typeof defaultReportAnswers;

export const diagnosticsByteLimit = 8_388_608;
/**
 * 10 × 1,048,576 bytes. A file of exactly this size is still accepted.
 */
export const attachmentByteLimit = 10_485_760;
/**
 * 50 × 1,048,576 bytes, for types that begin with `video/`.
 */
export const videoByteLimit = 52_428_800;
