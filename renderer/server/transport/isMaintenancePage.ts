/** The company answers everything with this page, and with status 200, while its server is away. */
export const isMaintenancePage = (body: unknown): boolean =>
  typeof body === 'string' && /temporarily down for maintenance/i.test(body);
