const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** Escapes a message text. Clients send plain text, but receive it with HTML entities. */
export const storedText = (text: string, length = text.length): string =>
  text.slice(0, length).replace(/[&<>]/g, (sign) => entities[sign] ?? sign);
