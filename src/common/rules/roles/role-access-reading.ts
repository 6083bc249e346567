/** What a stored role gives, in the form in which it is edited. */
import { AccessTreeError } from '../../access/access-index';
import {
  ACCESS_TREE_MIGRATIONS,
  ACCESS_TREE_REVISION,
  migrateAccessProfile,
  parseAccessProfile,
} from '../../access/access-profile';
import { accessIndex } from '../../access/access-tree';
import type { AccessGrants } from '../../access/effective-access';
import { grantsFromLegacyPairs, legacyResidue } from '../../access/legacy-grants';
import { normalizeGrants } from './normalize-grants';

export interface RoleAccessReading {
  grants: AccessGrants;
  /** The role has no profile: its grants were converted from its pairs. */
  fromLegacy: boolean;
  /** Pairs of such a role that no node shows. Saving it removes them. */
  residue: readonly string[];
  /** This version can't read the profile, so `grants` is empty. */
  unreadable: boolean;
  /** The profile was saved for a later revision of the tree, so `grants` may lack something. */
  newerTree: boolean;
}

const EMPTY: RoleAccessReading = { grants: {}, fromLegacy: false, residue: [], unreadable: false, newerTree: false };

export function readRoleAccess(access: unknown, pairs: readonly string[]): RoleAccessReading {
  try {
    const profile = parseAccessProfile(access);
    if (!profile) {
      const grants = normalizeGrants(grantsFromLegacyPairs(accessIndex, pairs));
      return { ...EMPTY, grants, fromLegacy: true, residue: legacyResidue(pairs) };
    }
    const { grants } = migrateAccessProfile(profile, ACCESS_TREE_MIGRATIONS, ACCESS_TREE_REVISION, accessIndex, pairs);
    return { ...EMPTY, grants: normalizeGrants(grants), newerTree: profile.rev > ACCESS_TREE_REVISION };
  } catch (error) {
    if (error instanceof AccessTreeError) return { ...EMPTY, unreadable: true };
    throw error;
  }
}
