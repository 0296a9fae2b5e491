/** What the cloud writes and understands in English. */
export const en = {
  locale: 'en-GB',
  betweenSentences: ' ',
  // The curly marks belong to the result, so callers pass the bare text: `quoted('Good.')` gives
  // “Good.”, and text that already has marks gets a second pair. Nothing is trimmed or escaped.
  // Parameter types are written out here and in the other functions of this object, because `en`
  // has no annotation from which TypeScript could infer them.
  quoted: (name: string) => `“${name}”`,
  /** "Weekly report: Rotterdam pilot", "Speaker 1: “Good.”" */
  labelled: (label: string, text: string) => `${label}: ${text}`,
  // The name is a string even where it looks like a number, so a numeric speaker index has to be
  // converted first. The result has no colon; `labelled` adds it. `labelled(speaker('1'),
  // quoted('Good.'))` therefore builds the second example above from three functions, and a colon
  // added here would show up twice.
  speaker: (name: string) => `Speaker ${name}`,
  // Gives a whole sentence with its own full stop, so sentences are joined with `betweenSentences`
  // and no further punctuation. `task('Call the carrier', 'Sales', 'Friday')` gives "Call the
  // carrier (Sales, Friday)." The brackets and the comma are there whatever is passed: an empty
  // `who` would leave "(, Friday)", so a caller needs some wording for an unknown person or date.
  // The arguments stand in the same order as the heads in `tableHeads.task`.
  task: (what: string, who: string, when: string) => `${what} (${who}, ${when}).`,
  // Both values are strings, so units and number formats must be settled before the call:
  // `figure('Waiting time', '22 min', '15 min')` gives "Waiting time: 22 min, goal: 15 min." Since
  // all three parameters have the same type, the compiler doesn't notice when `now` and `goal` are
  // swapped. Their order follows `tableHeads.figure`, so keep the two in step when you change
  // either.
  figure: (what: string, now: string, goal: string) => `${what}: ${now}, goal: ${goal}.`,
  tableHeads: { task: ['What', 'Who', 'By'], figure: ['What', 'Now', 'Goal'] },

  /** A recording's summary and mind map. */
  summary: {
    title: 'Summary',
    decision: 'Decisions',
    task: 'To-do',
    risk: 'Risks and problems',
    figure: 'How we measure it',
    nothing: 'Nothing was noted down.',
    mindMap: 'Mind map',
    /** What stands below the title. Chinese and Japanese minutes first tell when it was, and who took part. */
    opening: (news: string, _time: string, _people: string[]) => news,
  },

  /** Words in a question to the assistant, by what they ask for. */
  asks: {
    headline: /summar(y|i[sz]e)|overview|compare/u,
    decision: /decid\w*|decisions?|agreed?|conclusions?/u,
    risk: /risks?|problems?|obstacles?|go wrong/u,
    open: /still open|unresolved|open (points?|questions?)/u,
    task: /\bto[- ]?dos?\b|tasks?|actions?|responsible|who does what|waiting|has to happen|to be done|\bplan/u,
    next: /what.s next|next steps?|next week|\bplan/u,
    figure: /numbers?|figures?|measured?|how (many|much)|know (whether|if)/u,
    need: /management|approv\w*/u,
    letter: /\b(write|draft|compose|prepare)\b.*\b(e-?mail|letter|message)\b/u,
    making: /\b(write|make|create|generate|draft|prepare|design|build|need|give me)\b/u,
    report: /\breports?\b/u,
    slides: /\bslides?\b|presentation|\bdeck\b|ppt|powerpoint/u,
    /** Slides "from the weekly report" aren't a report. */
    fromReport: /\b(from|out of|based on)\b[^,.]*\breport\b/u,
    atOnce: /right away|immediately|at once/u,
    daily: /daily/u,
    proposal: /proposal/u,
    greeting: /^\W*(hi|hello|hey|good (morning|evening))\b/u,
    zeroTrust: /zero.?trust/u,
    dayPlan: /plan.*(day|today|work)/u,
    priorities: /priorit(y|i[sz]e)/u,
    comparison: /compar|strengths|pros and cons/u,
    steps: /break .*(down|into)|executable steps|complex problem/u,
    actionList: /action (list|items)/u,
  },
  /** What slides are counted in, behind a number from three to ten. */
  pages: /slides?|pages?/u,
  counts: ['three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'],
  /** These count as one word: "When does it start?" finds what begins. */
  begins: 'begin begins start starts',
  /** Words that tell nothing about the subject of a question, but in which language it is asked. */
  smallWords: `a about after all an analyze and any anything are ask attention been before both but can could date did do does for from
    get give had happen has have help her his how i in into is it item its know learn let list main make many may me meeting more much
    my need new not now of on one or our out paragraph please point said say sentence short should show some something tell than that
    the their them then there these they thing this those three to today turn two was we week were what when where whether which who
    whom why will with work would write you your discuss discussed talk talked`,

  /** What the assistant says. */
  assistant: {
    headline: 'In short',
    decision: 'What was decided',
    risk: 'What may go wrong',
    open: 'Still open',
    task: 'What has to be done',
    next: 'What comes next',
    figure: 'The numbers',
    need: 'Needed from management',
    // Takes one string, not a list, so several sources have to be joined into one phrase before
    // the call. The sentence closes with its own full stop, and `names` should come without one.
    // When there are no names to put in, `nothingFound` is the wording that still reads as a
    // sentence; this function doesn't switch to it by itself.
    nothingAbout: (names: string) => `I found nothing about this in ${names}.`,
    nothingFound: 'Nothing was found.',
    // Accepts text as well as a number, so a range such as '3-4' works like a plain 3: the results
    // are "page 3-4" and "page 3". The word starts in lower case and has no full stop, which suits
    // the middle of a sentence or a bracket. At the start of a line the caller would have to
    // capitalise it.
    page: (number: string | number) => `page ${number}`,
    sources: 'Sources',

    // Exactly 1 takes the singular and every other count the plural, which is also right for zero:
    // 0 gives "0 meetings", 1 gives "1 meeting", 3 gives "3 meetings". The period goes into the
    // brackets as it is, so it has to be formatted for this language beforehand. An empty period
    // would leave a bare pair of brackets.
    meetings: (count: number, period: string) =>
      `${count} ${count === 1 ? 'meeting' : 'meetings'} (${period})`,
    // The singular is a complete literal, so a change of wording has to be made in both branches.
    // Zero falls into the second one and gives "0 files". The text for a request with neither
    // meetings nor files is `noSources`, which the caller has to choose; a zero count doesn't lead
    // there.
    files: (count: number) => (count === 1 ? '1 file' : `${count} files`),
    noSources: 'no meetings or files, so you get a form to fill in',
    noAccess: 'You have no access to one of the meetings or files of this question.',
    // The file name opens the sentence and is put in without quotation marks. A caller who wants
    // them passes the name through `quoted` first. The wording speaks of text that can be read,
    // not of an empty file, so it also holds for a file that has content but yields no text.
    noText: (file: string) => `${file} has no text that I can read.`,
    // This and the next two messages word three different states of a meeting, and the functions
    // check none of them: the caller has to pick. This one describes a passing state, so the same
    // question may be answerable later, once the recording has ended.
    isRecording: (meeting: string) => `${meeting} is still being recorded.`,
    // Says that there is nothing to transcribe at all. Don't use it for a recording that exists
    // but gave no transcript, since the user would then look for a missing recording;
    // `notTranscribed` covers that case.
    noRecording: (meeting: string) => `${meeting} has no recording.`,
    // Presupposes that a recording exists and that turning it into text failed. The message gives
    // no reason and promises no second attempt, so it stays true whatever the cause was. The title
    // is the subject of the sentence and has to be a name that can stand at its beginning.
    notTranscribed: (meeting: string) => `${meeting} couldn't be transcribed.`,
    // The arguments are counts of meetings, not the meetings themselves, and both are numbers, so
    // a swap passes the type check and reverses the message. `scopeChanged(2, 5)` gives "from 2 to
    // 5 meetings". Files aren't mentioned, so they shouldn't be added to either count. The second
    // sentence tells the user that the change concerns later questions; code that also reworked
    // earlier answers would contradict it.
    scopeChanged: (before: number, after: number) =>
      `The scope of this conversation changed from ${before} to ${after} meetings. It applies to the next questions.`,

    // Starts in lower case and ends without a full stop, just like `writeReport` and `makeSlides`,
    // so any of the three fits into the same place of a larger sentence. Keep that shape when
    // rewording one of them. One question is spelled out, more are given in digits: 1 gives
    // "answer one question", 4 gives "answer 4 questions".
    answerQuestions: (count: number) => (count === 1 ? 'answer one question' : `answer ${count} questions`),
    writeReport: 'write one report',
    makeSlides: 'make one presentation',
    slides: 'Slides',
    reportOutline: 'Outline of the report',
    // The noun stays in the plural, so the wording relies on a count above one. That agrees with
    // `counts`, which starts at three: 'six' stands at index 3, and 3 + 3 = 6 gives "Outline for 6
    // slides". Putting a smaller number word at the front of `counts` would shift that sum for
    // each word behind it.
    slidesOutline: (count: number) => `Outline for ${count} slides`,
    slidesReady: 'The presentation is ready',
    emptyOutline: 'The outline has no section.',
    notMentioned: 'Nothing was said about this.',
    nothingNew: 'Nothing new',
    // A label that stands on its own, hence the capital letter and no full stop. `figure` at the
    // top of this object has its own "goal" in the middle of a sentence, so a different term for
    // it has to be changed in both places, and in `tableHeads.figure` as well.
    goal: (goal: string) => `Goal: ${goal}`,

    noModel: 'The language model gave no answer.',
    serviceFailed: 'The service failed. Please try again.',
    stopped: 'The task was stopped.',
    cannotAnswer: `I can't answer that one. This assistant runs on your own machine and has read only what you attach.

Click **Meetings** below, tick one or two, and try one of these:

- What was decided, and who does what?
- Write the weekly report for management.
- Make six slides for Monday.`,
  },

  letter: {
    subject: 'Subject',
    greeting: 'Hello,',
    decided: 'This is what we have decided:',
    regards: 'Kind regards',
  },

  /** Reports and presentations, by their templates' codes. */
  templates: {
    'mgmt-weekly': {
      name: 'Weekly report',
      description: 'Progress, decisions, risks, and what management is needed for',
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
        'What was decided',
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
    'product-proposal-8': {
      name: 'Product proposal',
      description: 'From the problem to the one decision that you ask for',
      sections: [
        'Title',
        'The problem, and who has it',
        'What we propose',
        'What is there already',
        'The numbers behind it',
        'What we don’t know yet',
        'Plan',
        'What we ask for',
      ],
      /** For each section, in place of the usual hints. */
      hints: [
        '',
        'Who has the problem? Name one person or team.\nWhat does it cost them each week?\nWhat do they do about it today?',
        'The proposal in one sentence, without technical terms.\nWhat changes for the person on slide 2?',
        'What has been tried, and with whom?\nWhat did they say?\nWhat can be reused?',
        'What does it cost until the first customer uses it?\nWhat does it bring or save in a year?\nFrom when on does it pay?',
        'The one assumption that everything hangs on.\nHow it can be tested within two weeks.',
        'First month: a trial with one team.\nSecond month: what the trial has taught us.\nThird month: everybody, or nobody.',
        'One decision, in one sentence.\nWho makes it, and until when?',
      ],
    },
  },
  /** What to write in a section: a report without meetings and files is a form that the user fills in. */
  hints: {
    headline: 'Two or three sentences for somebody who reads nothing else.',
    done: 'What is finished since the last time, and what it has changed.',
    decision: 'Each decision in one sentence, with the person who made it.',
    risk: 'What may go wrong, how bad that would be, and who watches it.',
    task: 'What has to be done, by whom and by when.',
    next: 'The three things that are done next.',
    open: 'Questions without an answer, and who looks for it.',
    need: 'What you need, from whom and until when.',
    figure: 'The two or three numbers that tell whether it works, beside those of last time.',
  },

  /** What the assistant says to questions without a meeting or file, by what they ask for. */
  general: {
    greeting: `Hello! Ask me anything, or tick a meeting below and ask what was decided in it.`,
    zeroTrust: `Zero trust means that **no request is trusted because of where it comes from**. Being inside the office network proves nothing.

## The principles

1. **Verify every time.** Who asks, from which device, and is that device healthy? A password once in the morning isn't enough.
2. **Give as little as possible.** Everybody reaches what the task needs, for as long as it needs it.
3. **Expect the break-in.** Networks are cut into small parts, so that somebody who gets into one of them doesn't get into the next.
4. **Watch and write down.** Unusual access is noticed within minutes and can be traced afterwards.

## Where to begin

Start with a second factor for everybody, then list who may reach what. Most companies find accounts in that list that nobody has used for years. Closing them costs nothing.`,
    dayPlan: `Let's keep it small: a day has room for **one big thing, two middle ones** and whatever is quick.

| When | What |
|---|---|
| First 90 minutes | The big thing, before you open your mail |
| Late morning | Calls and questions that others are waiting for |
| After lunch | The two middle tasks, one after the other |
| Last half hour | Quick answers, and tomorrow's big thing on a note |

Three questions help to find the big one:

- What will somebody ask you about this week?
- What blocks another person until you have done it?
- What have you moved to the next day twice already?

If your tasks come from meetings, tick those meetings below and ask me again. I then build the day from what you promised there.`,
    priorities: `Sort twice, not once.

1. **By what happens if you don't do it.** Strike out everything where the honest answer is "nothing".
2. **By who is waiting.** A task that holds up three people comes before one that holds up you.

What remains goes into four boxes:

| | Soon | Later |
|---|---|---|
| **Matters** | Do it today | Give it a fixed day |
| **Matters little** | Hand it on, or do it in ten minutes | Leave it out |

Then look at the top five only. A list that is longer is a record, not a plan.`,
    comparison: `This comparison decides most cases:

| Question | Approach A | Approach B |
|---|---|---|
| What does it cost in the first month? | | |
| What does it cost in the third year? | | |
| What happens on the day it fails? | | |
| Who has to learn something new? | | |
| How hard is the way back? | | |

Fill in the last row first. If one way back is easy and the other isn't, try the easy one for two weeks: a trial tells more than another meeting.

If both are written down, add them with **Files** below and ask again: I then put side by side what each of them says.`,
    steps: `Work backwards, from the end to tomorrow morning.

1. **Write the end as something that can be seen.** Not "better deliveries", but "no truck waits longer than 15 minutes".
2. **Ask what must be true just before.** Write down two or three conditions.
3. **Ask the same of each condition**, until you reach something that one person can do in a day.
4. **Mark what you don't know.** Those are the first steps: a question costs an hour, a wrong guess costs a month.
5. **Give each step one name.** A step with two names has none.

Was the problem discussed in a meeting? Tick it below and ask what has to happen next.`,
    risk: `I don't see the plan yet. Add it with **Files** below, or tick the meeting in which it was discussed, and I list its risks with the place where each of them stands.

These are the five that most plans forget:

- **One person knows it all.** What happens when they are ill for two weeks?
- **A date that somebody else decides.** Suppliers, approvals and holidays.
- **Everything begins on the same day.** Leave one part as it was, so that there is a way back.
- **Nobody has asked those who will work with it.**
- **No number tells whether it works.** Measure once before you begin.`,
    decision: `Gladly, but I need to know which meetings. Past meetings aren't read by themselves.

Click **Meetings** below, tick those of the week and ask again. You get each decision in one sentence, with a number that leads to the words in the recording.`,
    actionList: `Send me the text, or add it as a file. I turn each sentence into one task that can be ticked off.`,
  },
}
