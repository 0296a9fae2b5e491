/** The meeting service's business codes. */
export const httpBizError = {
  1001: 'Invalid parameter',
  1002: 'Internal error',
  1004: 'Server is busy',
  2001: 'Your login session has expired. Please sign in again.',
  2003: 'No permission',
  3001: 'Session not found',
  4003: 'Recording upload incomplete',
  6001: 'Meeting summary already exists or is being generated',
  6002: 'Meeting summary not found',
  6003: 'ASR is not ready; cannot generate summary',
  7001: 'Storage quota exceeded',
  7103: 'No recording available',
  7104: 'Session has not ended',
  7105: 'ASR for translation is not ready',
  7106: 'ASR text is empty; cannot translate',
}

/** The codes of the socket that a recording is sent over. */
export const recordWsBizError = {
  1001: 'Invalid parameter (check action and audio format)',
  1003: 'The recording service is busy. Recording will continue in a moment.',
  1004: 'Server is busy. Please try again later.',
  2001: 'Invalid device token. Re-bind the device or refresh and try again.',
  2003: 'No permission to access this meeting session.',
  3001: 'This meeting can no longer be recorded. Start a new one.',
  3002: 'Session operation failed (recording may not be allowed in this state).',
  4001: 'Recording operation failed.',
  7001: 'Storage quota exceeded. Cannot create the meeting.',
}

/** The codes of the socket that live transcription and translation come from. */
export const meetingWsBizError = {
  1001: 'Invalid parameter (check subscription action)',
  1002: 'Internal error. Please try again later.',
  1003: 'Operation failed. Please try again.',
  2001: 'Authentication failed. Check your login or sign in again.',
  3001: 'Session not found',
  4002: 'Audio processing failed',
}
