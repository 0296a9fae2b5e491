/**
 * Holds the English script, the language the meeting itself is set to, with points indented below
 * the lines that give rise to them. Its dates fit the calendar of 2025 and the meeting's start on
 * Tuesday, 8 April. The electrician comes only on Wednesdays, and 30 April is one; the pilot
 * starts on Monday, 5 May, so "until the Friday" becomes 9 May in the decision about dock 4.
 * Moving the meeting or a single date breaks these links, and the same dates appear in the
 * translated scripts. Speech keeps relative words such as "Thursday", while most points spell the
 * date out.
 */
export const en = `
1: Good morning. We have forty minutes and one question: do we start the Rotterdam pilot on the 22nd as planned, or do we move it?
  topic: Rotterdam pilot
  question: The question is whether the Rotterdam pilot starts on 22 April as planned, or later.
2: I'd move it. The scanners arrive that same morning, and the night shift hasn't seen them yet. Nobody learns a new dock routine in an afternoon.
  risk: The night shift hasn't seen the scanners yet, and nobody learns a new dock routine in an afternoon.
  map: Preparation > Training for the night shift
3: Agreed on the training. But if we go past the middle of May we run into the dairy season, and then no one will want to touch how the docks work.
  risk: From the middle of May the dairy season leaves no room for changes at the docks.
  map: Start date > Before the dairy season
1: So the window is the first two weeks of May. What would you need to say yes to the 5th?
2: A trainer on site from the 28th, and one dock that stays on paper until the Friday, in case the scanners let us down.
  task: Have a trainer on site; Speaker 2; 28 April
  next: There is training on site from 28 April.
  map: Preparation > Trainer on site from 28 April
4: I can keep dock 4 on paper. It costs us two people for a week. I'd take them from returns, they're quiet until the holiday.
  decision: Dock 4 stays on paper until Friday, 9 May, in case the scanners let us down.
  done: Two people from returns are found for the week in which dock 4 stays on paper.
  map: Fallback > Dock 4 stays on paper until Friday
  map: Fallback > Two people from returns
3: Then the only thing left is the label printer. The supplier still hasn't confirmed the firmware for the small labels. I'll call them after this.
  risk: The supplier still hasn't confirmed the printer's firmware for the small labels.
  task: Call the printer supplier about the firmware for the small labels; Speaker 3; {today}
  open: Does the printer manage the small labels? The answer decides about the date on Thursday.
  map: Label printer > Firmware not confirmed
1: Good. If the printer isn't confirmed by Thursday, we talk again. Otherwise it's the 5th.
  headline: The start of the Rotterdam pilot moves from 22 April to **5 May**, so that the night shift knows the scanners before the first delivery.
  decision: The pilot starts on 5 May. If the label printer isn't confirmed by Thursday, the date is discussed again.
  need: A quick decision on Thursday, should the printer's firmware still be unconfirmed.
  map: Start date > 5 May instead of 22 April
  map: Label printer > Decides by Thursday
4: One more thing about the docks. The charging rack for the scanners needs its own socket, and the electrician only comes on Wednesdays.
1: Which Wednesday can we still get?
4: The 30th. I'll book him today, before somebody else does.
  task: Book the electrician for the charging rack's own socket; Speaker 4; {today}
  next: The electrician connects the charging rack on 30 April.
  map: Preparation > Electrician on 30 April
2: What happens to the drivers who arrive in the middle of the change? On the first evening we'll have both routines running side by side.
  risk: On the first evening both dock routines run side by side, and drivers arrive in the middle of it.
3: I'd put one person at the gate who knows both. Just for the first three evenings.
  decision: On the first three evenings somebody who knows both routines stands at the gate.
  map: Fallback > One person at the gate
2: That could be Jonas. He drew the old dock plan and he has seen the scanners in Antwerp.
1: Then ask him, please. And how will we know after a week whether the pilot is any good?
  task: Ask Jonas whether he stands at the gate on the first evenings; Speaker 2; before the start
3: Minutes from gate to dock. Today it's nineteen on average. If we don't get below fifteen, the scanners aren't worth their money.
  figure: Minutes from gate to dock; 19; below 15
  map: How we measure it > From gate to dock in less than 15 minutes
4: And count the pallets that end up at the wrong dock. Last week there were eleven.
  figure: Pallets at the wrong dock, per week; 11; fewer
  map: How we measure it > Pallets at the wrong dock
1: Fine, two numbers, every morning, on the board next to the coffee machine.
  done: It is settled how the pilot is measured: two numbers, every morning, on the board next to the coffee machine.
2: Does the customer know that we're moving the date?
1: Not yet. I'll write to them this afternoon, as soon as the printer is settled. They care more about the dairy season than about the 22nd.
  task: Tell the customer about the new date; Speaker 1; {today}
3: Then we're done, and it took us less than forty minutes.
1: Write that on the board as well. Thank you, everybody.
`
