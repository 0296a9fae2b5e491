// The mail skill only checks whether this package is installed, and never calls it.
module.exports = {}
