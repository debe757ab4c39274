const LENGTH = 20_000;

const section = (number: number) => `## ${number}. What the team decided

The launch moves to the **second week** of the month, since the [printers](https://printers.example/) need longer than they said.
Nobody has asked for \`v2\` so far, and most of the people who were asked would rather wait for a better one.

- Mara writes to the customers who have paid already
- The old page stays up until *everything* has moved
- Whoever finds a mistake tells the channel, with a picture

| Who | What | When |
| --- | --- | ---: |
| Mara | Letters | Monday |
| Jonas | Page ${number} | Friday |

`;

/** A typical answer of Ask AI, with headings, lists, links and tables. */
export const answerText: string = Array.from({ length: 60 }, (_, index) => section(index + 1))
  .join('')
  .slice(0, LENGTH);

/** The answer, split into pieces of up to three words like those that the server sends. */
export const answerPieces: readonly string[] = answerText.match(/(?:\s*\S+){1,3}\s*$|(?:\s*\S+){1,3}/g) ?? [];
