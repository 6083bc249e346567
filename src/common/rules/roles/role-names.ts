/** What the name and the description of a role may be. */
import { stripAccents } from '../../text/search';

export const ROLE_NAME_MIN = 2;
export const ROLE_NAME_MAX = 100;
export const ROLE_DESCRIPTION_MAX = 500;

/** Two names with the same result count as the same name. */
export const normalizeRoleName = (name: string): string => stripAccents(name).toLowerCase().trim().replace(/\s+/g, ' ');
