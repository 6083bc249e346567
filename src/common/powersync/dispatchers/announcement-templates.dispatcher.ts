/** Saved texts for announcements to members. */
import { announcementTemplates } from '@main/powersync/tables/engagement.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [createRestDispatcher(announcementTemplates, '/announcement-templates')];
