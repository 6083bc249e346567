/** Fills an empty database with the demo gym. Everything is dated relative to today. */
import type { Store } from '../core/store';
import { DemoBuilder } from './builder';
import { addCatalogue } from './catalogue';
import { addCounterSales } from './counter';
import { addEntries } from './door';
import { addAgreements, addChallenges, addNotices, addPromotions } from './engagement';
import { addEssentials } from './essentials';
import { addLoans, addLockers, addTasks, addUpkeep } from './facilities';
import { addMembers, bringUpToDate } from './members';
import { People } from './people';
import { addAppointments, addClasses } from './schedule';
import { addExpenses, addPurchaseOrders } from './spending';
import { addStaff } from './staff';
import { Till } from './till';

/** Without members the gym has only what a desk needs: branches, roles and accounts. */
export function fillDemo(store: Store, now: number, memberCount: number, productCount?: number): void {
  const demo = new DemoBuilder(store, now);
  demo.fill(() => {
    const gym = addEssentials(demo);
    if (memberCount === 0) return;
    const people = new People(demo);
    const staff = addStaff(demo, gym, people);
    const catalogue = addCatalogue(demo, gym, productCount);
    const till = new Till(demo, gym.branchIds, staff.cashiers);
    const members = addMembers(demo, gym, people, till, memberCount);
    addCounterSales(demo, gym, catalogue, till, members, memberCount / 2000);
    addExpenses(demo, gym, staff.managerId, till);
    till.writeDown();
    bringUpToDate(demo, members);
    addPurchaseOrders(demo, gym, catalogue);
    addEntries(demo, gym, members);
    addClasses(demo, gym, staff, members);
    addAppointments(demo, gym, people, members);
    addLockers(demo, gym, members);
    addLoans(demo, gym, members);
    addUpkeep(demo, gym);
    addTasks(demo, gym);
    addAgreements(demo, gym, members);
    addPromotions(demo);
    addChallenges(demo, members);
    addNotices(demo, gym);
  });
}
