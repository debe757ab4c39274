/**
 * Holds the fixed list of summary templates and the helper that turns each section title into an
 * object, so "Topics" becomes a text section with that title. The id 11 is also the default
 * template in the settings and preferences, where it is written as the string "11", so both places
 * must change together.
 */
const sections = (...titles: string[]) => titles.map((title) => ({ title, type: 'text' }));

/** Templates for the summary of a meeting. */
export const noteTemplates = [
  {
    id: 11,
    name: 'Team meeting',
    description: 'Topics, decisions and who does what.',
    category: 'Internal',
    sections: sections('Topics', 'Decisions', 'Next steps'),
  },
  {
    id: 12,
    name: 'Customer call',
    description: 'What the customer wants, what worries them, what we promised.',
    category: 'Sales',
    sections: sections('Needs', 'Worries', 'Promises'),
  },
  {
    id: 13,
    name: 'One on one',
    description: 'How somebody is doing, and what they need.',
    category: 'People',
    sections: sections('How it goes', 'Wishes', 'Agreed'),
  },
  {
    id: 14,
    name: 'Interview',
    description: 'Experience, strengths and open questions.',
    category: 'People',
    sections: sections('Experience', 'Strengths', 'Open questions'),
  },
];
