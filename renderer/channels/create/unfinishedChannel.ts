import { z } from 'zod';
import { currentAccountKey } from '../../composer/unsent/composerDb';
import { savedEntries } from '../../foundation/session/savedEntries';

const Named = z.object({ id: z.number(), name: z.string() });

/** The only key in `unfinishedChannel`, because there is never more than one unfinished form. */
export const FORM = 'new';

/** The unfinished form for a new channel. It is kept until the channel is created or the user closes the dialog. */
export const unfinishedChannel = savedEntries(
  'newChannel',
  z.object({
    name: z.string(),
    topic: z.string(),
    isPublic: z.boolean(),
    posting: z.enum(['B', 'G']),
    source: z.enum(['people', 'copy', 'group']),
    people: z.array(Named.extend({ avatarUrl: z.string(), detail: z.string().optional() })),
    group: Named.nullable(),
    settings: z.record(z.string(), z.string()),
    photoSignedId: z.string(),
    look: z.object({ emoji: z.string().nullable(), color: z.string() }).nullable(),
  }),
);

export const discardUnfinishedChannel = (): void => unfinishedChannel.keep(currentAccountKey() ?? '', FORM, null);
