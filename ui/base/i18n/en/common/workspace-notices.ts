/** What the AI workspace itself says about questions, tasks and conversations. */
export const notices = {
  analysing: 'Analyzing the request…',
  runningTasks: 'Running the tasks…',
  writingReport: 'Generating the report…',
  makingSlides: 'Generating the slides…',

  stopWaiting: 'Stop requested. Waiting for the task to be created…',
  stopping: 'Stopping the task. Waiting for the service to confirm…',
  stopped: 'The task was stopped',
  runStopped: 'The task was stopped',
  stopFailed: 'The task could not be stopped',

  noDevice: 'Bind and select a device before using the AI Hub',
  otherDevice: 'The saved conversation belongs to another device or environment',

  sendFailed: 'Network or service failure. Your input was preserved. Please retry.',
  tasksFailed: 'The tasks failed. Please retry.',
  reportFailed: 'The report could not be generated. Please retry.',
  slidesFailed: 'The slides could not be generated. Please retry.',
  noPageCount: 'The outline lacks a target page count. Please regenerate the outline.',

  reportTemplate_one: 'Changed to the template “{{name}}” with {{count}} chapter:',
  reportTemplate_other: 'Changed to the template “{{name}}” with {{count}} chapters:',
  slidesTemplate_one: 'Changed to the template “{{name}}” with {{count}} slide',
  slidesTemplate_other: 'Changed to the template “{{name}}” with {{count}} slides',
}
