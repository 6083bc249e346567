/** The properties of a person that a body may carry. Roles and passwords are not among them. */
import { users } from '@main/powersync/tables/users.tables';
import { changeFields, newRowFields } from '../../core/fields';
import type { Right } from '../../core/rights';

export const personFields = changeFields(users);
export const newPersonFields = newRowFields(users);

/** Not "employees:update", which every cashier holds: the person may be the owner, who signs in with that e-mail. */
export const EDIT_PERSON: Right = ['users.detail.edit', 'hr.employees.edit'];
