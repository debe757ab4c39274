/**
 * True for the maintenance page. During maintenance, the company's server returns it for every request, with status
 * 200.
 */
export const isMaintenancePage = (body: unknown): boolean =>
  typeof body === 'string' && /temporarily down for maintenance/i.test(body);
