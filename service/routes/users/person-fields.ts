/** The properties of a person that a body may carry. Roles and passwords are not among them. */
import { users } from '@main/powersync/tables/users.tables';
import { fieldsOf } from '../../core/fields';
import type { Right } from '../../core/rights';

const PERSON = 'name lastName email phone birthDate gender address colonyId profilePictureUrl branchId isActive';
export const personFields = fieldsOf(users, PERSON);
export const newPersonFields = fieldsOf(users, `id ${PERSON}`);

/** Not "employees:update", which every cashier holds: the person may be the owner, who signs in with that e-mail. */
export const EDIT_PERSON: Right = ['users.detail.edit', 'hr.employees.edit'];
