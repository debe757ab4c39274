/** Thrown when a report could not be sent. The status is 0 when there was no response. */
export class IssueReportError extends Error {
  override readonly name = 'IssueReportError';
  constructor(
    readonly status: number,
    readonly serverMessage: string | null = null,
  ) {
    super(serverMessage || `Issue report rejected (HTTP ${status})`);
  }
}
