/** Everything that a role can be granted: the areas of the sidebar with their pages, tabs, actions and figures. */
import { buildAccessIndex } from './access-index';
import { challenges } from './tree/challenges';
import { classes } from './tree/classes';
import { corporateAgreements } from './tree/corporate-agreements';
import { dashboard } from './tree/dashboard';
import { finance } from './tree/finance';
import { hr } from './tree/hr';
import { jukebox } from './tree/jukebox';
import { loans } from './tree/loans';
import { members } from './tree/members';
import { promotions } from './tree/promotions';
import { reception } from './tree/reception';
import { reports } from './tree/reports';
import { resources } from './tree/resources';
import { sales } from './tree/sales';
import { settings } from './tree/settings';
import { users } from './tree/users';

/** In the order of the sidebar, each screen followed by what lies below it. */
export const ACCESS_TREE = [
  ...dashboard,
  ...reception,
  ...loans,
  ...members,
  ...users,
  ...sales,
  ...classes,
  ...challenges,
  ...jukebox,
  ...reports,
  ...finance,
  ...promotions,
  ...corporateAgreements,
  ...resources,
  ...hr,
  ...settings,
] as const;

type Def = (typeof ACCESS_TREE)[number];

export type AccessKey = Def['key'];
export type ActionKey = Extract<Def, { kind: 'action' }>['key'];
export type FigureKey = Extract<Def, { kind: 'figure' }>['key'];

export const accessIndex = buildAccessIndex<AccessKey>(ACCESS_TREE);
