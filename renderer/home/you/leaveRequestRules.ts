import type { LeaveRequest, LeaveType } from '../homeSchemas';

/** Both days count; 0 when a date is missing. */
export const leaveDays = (_start: string, _end: string): number => 0;

export const needsDocument = (_type: LeaveType | undefined, _days: number): boolean => false;

export const isValidLeave = (_request: LeaveRequest): boolean => false;
