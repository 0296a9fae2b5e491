// The mail skill looks whether it is there, and calls nothing of it.
module.exports = {}
