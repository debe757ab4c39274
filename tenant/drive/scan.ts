/*
 * Simulates malware scans without running a timer. `planScan` fixes the result and the end time in
 * advance, and `scanStatus` compares that time with the company's clock, so a version stops being
 * pending by itself.
 */
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { refuse } from '../http/refuse';
import { extensionOf } from './contents/fileKinds';
import type { DriveItem, DriveVersion } from './driveRecords';

interface ScanPlan {
  delayMs: number;
  result: 'clean' | 'infected';
  left: number;
}

/** The result of the next malware scans. Null unless a test has set it. */
export const scanPlans = perCompany(() => ({ next: null as ScanPlan | null }));

const SLOW = ['zip', 'exe', 'msi', 'dmg', 'jar', '7z'];
const SLOW_MS = 12_000;

export function planScan(company: Company, name: string): DriveVersion['scan'] {
  const plans = scanPlans(company);
  const plan = plans.next;
  if (plan) {
    // `left` counts the scans that the plan still applies to. With 2, it decides this scan and the
    // next one, then it is dropped.
    plan.left -= 1;
    if (plan.left <= 0) plans.next = null;
  }
  // A planned delay of 0 is respected because `??` only replaces null and undefined. The file
  // extension matters only without a plan.
  const delayMs = plan?.delayMs ?? (SLOW.includes(extensionOf(name)) ? SLOW_MS : 0);
  return { result: plan?.result ?? 'clean', until: company.now() + delayMs };
}

export const scanStatus = (company: Company, { scan }: DriveVersion): 'pending' | 'clean' | 'infected' =>
  scan.until > company.now() ? 'pending' : scan.result;

/** Returns the newest version of a file. Fails until the malware scan has found it clean. */
export function openVersion(company: Company, { versions, kind }: DriveItem): DriveVersion {
  const [version] = versions;
  if (!version) return refuse(422, 'not_a_file', kind === 'file' ? 'This file is empty.' : 'A folder can’t be opened.');
  const status = scanStatus(company, version);
  if (status === 'pending') refuse(409, 'scan_pending', 'This file is still being checked for viruses.');
  if (status === 'infected') refuse(403, 'scan_infected', 'This file did not pass the security check.');
  return version;
}
