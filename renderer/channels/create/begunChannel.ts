import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';

const Named = z.object({ id: z.number(), name: z.string() });

/** The only key in `begunChannel`, because there is never more than one unfinished form. */
export const FORM = 'new';

/** The unfinished form for a new channel. It is kept until the channel is created or the user closes the dialog. */
export const begunChannel = keptEntries(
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

export const forgetBegunChannel = (): void => begunChannel.keep(keptAccount() ?? '', FORM, null);
