/** Takes the member's id, then the gym's today twice. Gives the `membership_id` of each period in force. */
export const CURRENT_PLANS_SQL = `SELECT DISTINCT h.membership_id
  FROM members m CROSS JOIN "MEMBERSHIP_HISTORY" h ON h.user_id = m.user_id AND +h.gym_id = m.gym_id
  WHERE m.id = ? AND +m.deleted_at IS NULL AND +h.deleted_at IS NULL AND +h.status = 'ACTIVE'
    AND +h.membership_id IS NOT NULL AND substr(h.start_date, 1, 10) <= ? AND substr(h.expiration_date, 1, 10) >= ?`;
