import { app } from 'electron';
import { z } from 'zod';
import { parseSemver } from '../../common/semver';
import { type UpdateState, updatePhases, updatePolicies } from '../../common/updateState';
import { hostLog } from '../hostLog';
import { getUpdateState, setUpdateState } from './updateState';

let isOn = false;

/** True once a developer has simulated an update. From then on, nothing may be installed. */
export const isUpdateSimulated = (): boolean => isOn;

const version = z.string().refine((text) => parseSemver(text) !== null);
const fields: Partial<Record<keyof UpdateState, z.ZodType>> = {
  phase: z.enum(updatePhases),
  policy: z.enum(updatePolicies),
  error: z.enum(['offline', 'server', 'download', 'install']).nullable(),
  channel: z.enum(['production', 'qa']).nullable(),
  availableVersion: version.nullable(),
  progress: z.number().min(0).max(100).nullable(),
  held: z.boolean(),
  requiredVersion: version.nullable(),
  lastCheckedAt: z.number().nullable(),
  isRestarting: z.boolean(),
};

/** Lets developers see the phases of an update without a real one. Invalid fields are ignored. */
export function simulateUpdate(wanted: unknown): UpdateState | null {
  if (app.isPackaged || typeof wanted !== 'object' || wanted === null) return null;
  const accepted = Object.fromEntries(
    Object.entries(fields).flatMap(([name, schema]) => {
      const checked = schema.safeParse((wanted as Record<string, unknown>)[name]);
      return checked.success ? [[name, checked.data]] : [];
    }),
  );
  hostLog.info('[autoUpdater] simulated state', accepted);
  isOn = true;
  setUpdateState(accepted);
  return getUpdateState();
}
