const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** A text of a message as clients get it: with its signs as entities. They send it as it was typed. */
export const storedText = (text: string, length = text.length): string =>
  text.slice(0, length).replace(/[&<>]/g, (sign) => entities[sign] ?? sign);
