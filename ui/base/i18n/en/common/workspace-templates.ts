/** The templates that the AI workspace brings along, by their codes. */
export const builtInTemplates = {
  'mgmt-weekly': {
    name: 'Weekly report',
    description: 'Progress, decisions, risks, and what is needed from management',
    sections: [
      'Overview of the week',
      'Progress',
      'Decisions',
      'Risks and problems',
      'To-dos',
      'Plan for next week',
      'Needed from management',
    ],
  },
  'project-daily': {
    name: 'Daily report',
    description: 'In short: done today, blockers, and the plan for tomorrow',
    sections: ['Done today', 'In progress', 'Blockers', 'Plan for tomorrow', 'Where help is needed'],
  },
  'risk-review': {
    name: 'Risk review',
    description: 'The list of risks, who looks after each, and how',
    sections: [
      'Where we stand',
      'Risks that matter most',
      'Resolved',
      'What is done about them, and by whom',
      'Follow-up',
    ],
  },
  'mgmt-brief-9': {
    name: 'Management brief',
    description: 'Key message, progress, risks, and the decisions that are needed',
    sections: [
      'Title',
      'Key message',
      'Project progress',
      'What is done',
      'The numbers',
      'Risks',
      'Open questions',
      'Plan for next week',
      'Decisions we need',
    ],
  },
  'status-update-6': {
    name: 'Project status',
    description: 'The short form: key message, progress, risks, plan',
    sections: [
      'Title',
      'Key message',
      'Progress this week',
      'Risks and problems',
      'Plan for next week',
      'Where we need help',
    ],
  },
  'risk-deepdive-8': {
    name: 'Risks in depth',
    description: 'Risks and decisions first',
    sections: [
      'Title',
      'Where we stand',
      'Risks that matter most',
      'Their impact in numbers',
      'What is done about them',
      'Still open',
      'Decisions we need',
      'Sources',
    ],
  },
}
