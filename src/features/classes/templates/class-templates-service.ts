/** Changes of recurring classes: the server also changes their sessions. */
import { pathOf, type IdempotencyKey } from '@/common/rest/api-client';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { classTemplates as templates } from '@main/powersync/tables/schedule.tables';

/**
 * The paths in the calls below are relative to this one.
 */
const classTemplates = createApiClient('/class-templates');

/**
 * The optional fields are left out of a new class when empty.
 */
export interface ClassTemplateBody {
  id: string;
  branchId: string | null;
  name: string;
  type: string;
  instructorId: string;
  description?: string;
  difficulty: string;
  /** Minutes. */
  duration: number;
  location?: string;
  maxCapacity: number;
  equipment?: string[];
  frequency: string;
  weekDays?: string[];
  startDate: string;
  endDate?: string;
  startTime: string;
  endTime: string;
  /**
   * In whole currency units, not cents: 116 for a price typed as 116.
   */
  classPrice: number;
}

/** Null clears a column. */
export type ClassTemplateChanges = {
  /**
   * The id is missing because an update names the class in the path.
   */
  [Name in keyof Omit<ClassTemplateBody, 'id'>]: ClassTemplateBody[Name] | null;
};

/**
 * The caller supplies the key and must reuse it when it repeats the same attempt, or the server
 * can't tell a retry from a new request.
 */
export const classTemplatesService = {
  // The id is already in the body, chosen by the caller, so a retry can't create a second class
  // under another id.
  create: (template: ClassTemplateBody, key: IdempotencyKey) =>
    restCall(classTemplates, 'post', '', template, 'Failed to create class template', key),
  update: (id: string, changes: Partial<ClassTemplateChanges>, key: IdempotencyKey) =>
    restCall(classTemplates, 'patch', pathOf(id), changes, 'Failed to update class template', key),
  delete: (id: string, key: IdempotencyKey) =>
    restDelete(classTemplates, templates, id, 'Failed to delete class template', key),
  pause: (id: string, key: IdempotencyKey) =>
    restCall(classTemplates, 'post', pathOf(id, '/pause'), undefined, 'Failed to pause class template', key),
  resume: (id: string, key: IdempotencyKey) =>
    restCall(classTemplates, 'post', pathOf(id, '/resume'), undefined, 'Failed to resume class template', key),
};
