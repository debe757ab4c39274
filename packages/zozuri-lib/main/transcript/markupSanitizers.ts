const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

export const escapeHtml = (value: unknown): string =>
  typeof value === 'string' ? value.replace(/[&<>"']/g, (mark) => entities[mark] ?? mark) : '';

const colors = [
  /^#(?:[\da-f]{3}|[\da-f]{4}|[\da-f]{6}|[\da-f]{8})$/i,
  /^(?:rgb|hsl)a?\([^;{}<>]*\)$/i,
  /^var\(\s*--[\w-]+\s*(?:,[^;{}<>]*)?\)$/i,
  /^[a-z][a-z\d-]*$/i,
];

/**
 * Returns a colour if it is safe to insert into a style sheet, or else `fallback`. Any other text could add its own CSS
 * rules.
 */
export function sanitizeCssColor(value: unknown, fallback: string): string {
  const color = typeof value === 'string' ? value.trim() : '';
  return colors.some((form) => form.test(color)) ? color : fallback;
}
