/**
 * Holds the catalogue of note templates, from which both the menu and the check for known ids are
 * derived. The outer keys are section titles, the inner keys are template ids and the inner values
 * are labels. The order of the keys is the order of the menu.
 */
const sections = {
  'Daily Templates': {
    '1-on-1': '1-0-1',
    'customer-discovery': 'Customer Discovery',
    'enhanced-notes': 'Enhanced Notes',
    hiring: 'Hiring',
    mom: 'Minutes of Meeting (MOM)',
    standup: 'Standup',
    'weekly-team-meeting': 'Weekly Team Meeting',
  },
  Commercial: { 'account-management': 'Account Management' },
  Leadership: { 'board-meeting': 'Board Meeting', networking: 'Networking' },
  Product: {
    'customer-onboarding': 'Customer Onboarding',
    'product-demo': 'Product Demo',
    'requirements-gathering': 'Requirements Gathering',
  },
  Team: { 'all-hands': 'All Hands', brainstorm: 'Brainstorm' },
};

interface TemplateSection {
  sectionTitle: string;
  items: { id: string; label: string }[];
}

/** Returns the note templates by section, in the order of the menu. */
export const getTemplateMenuSections = (): TemplateSection[] =>
  Object.entries(sections).map(([sectionTitle, items]) => ({
    sectionTitle,
    items: Object.entries(items).map(([id, label]) => ({ id, label })),
  }));

const known = new Set(Object.values(sections).flatMap((items) => Object.keys(items)));

/**
 * Accepts values of any type, so unchecked payloads can be passed in. Case matters: "standup" is
 * known, but the label "Standup" isn't.
 */
export const isKnownTemplateId = (id: unknown): boolean => typeof id === 'string' && known.has(id);
