/**
 * True for the maintenance page. While the company's server is down, every request returns this page with status 200.
 */
export const isMaintenancePage = (body: unknown): boolean =>
  typeof body === 'string' && /temporarily down for maintenance/i.test(body);
