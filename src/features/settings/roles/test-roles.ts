/** Stored roles for the tests of this feature. */
import type { AccessGrants } from '@/common/access/effective-access';

export const storedAccess = (grants: AccessGrants, rev = 4) => ({ v: 1, rev, grants });

export const ROLE_ROWS = [
  { id: 'tarde', key: 'tarde', name: 'Tarde', access: storedAccess({ loans: 'on' }) },
  { id: 'base', key: 'cashier', name: 'Cajero', gym_id: null, access: storedAccess({ members: 'on' }) },
  { id: 'system', key: 'member', name: 'Socio', gym_id: null, is_system_role: true },
];

/** Somebody who edits roles without being a super administrator. */
export const ROLE_EDITOR: AccessGrants = {
  'hr.access': 'on',
  'hr.access.create': 'on',
  'hr.access.edit': 'on',
  'hr.access.delete': 'on',
};
