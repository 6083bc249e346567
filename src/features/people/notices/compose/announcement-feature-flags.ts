/** Settings of the installation about notices, which the main process writes into the page. */

export const announcementFeatureFlags = {
  /** Sending one member's notice through the member app. Notices to many members don't depend on it. */
  get GYM_ANNOUNCEMENTS(): boolean {
    return document.querySelector<HTMLMetaElement>('meta[name="nubo-gym-announcements"]')?.content === 'true';
  },
};
