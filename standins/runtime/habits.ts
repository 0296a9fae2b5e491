/**
 * Whose ways this runtime has. Today's keeps talks, tasks and credentials in a database, and agents by their ids. Users
 * may still have an earlier one, or a home folder that it has filled.
 */
export const habits = { areEarlier: false }
