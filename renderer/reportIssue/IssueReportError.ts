/** A report that was refused, or that never got an answer: its status is then 0. */
export class IssueReportError extends Error {
  override readonly name = 'IssueReportError';
  constructor(
    readonly status: number,
    /** The server's own explanation. */
    readonly serverMessage: string | null = null,
  ) {
    super(serverMessage || `Issue report rejected (HTTP ${status})`);
  }
}
