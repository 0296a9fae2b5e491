"""Prints the text of a Word file as Markdown."""

import re
import sys
from xml.etree import ElementTree
from zipfile import ZipFile

# Without text, or with one that is deleted or stands elsewhere once more.
SKIPPED = {"pPr", "rPr", "del", "moveFrom", "Fallback"}


def main():
    if len(sys.argv) != 2:
        sys.exit("Usage: read.py <file.docx>")
    path = sys.argv[1]
    try:
        text = to_markdown(path)
    except Exception as error:
        sys.exit(f"{path} can't be read as a Word file: {error}")
    # Windows would take an encoding that lacks most letters.
    sys.stdout.reconfigure(encoding="utf-8")
    print(text)


def to_markdown(path):
    with ZipFile(path) as archive:
        document = parse(archive.read("word/document.xml"))
        styles = parse(archive.read("word/styles.xml"))
    # Word translates the ids, but not the names.
    names = {style.get("styleId"): name.get("val") for style in styles for name in style.iter("name")}
    return "\n\n".join(blocks_of(document, names))


def parse(xml):
    """Without the namespaces, which differ from one way of saving to the other."""
    root = ElementTree.fromstring(xml)
    for element in root.iter():
        element.tag = local(element.tag)
        element.attrib = {local(name): value for name, value in element.attrib.items()}
    return root


def local(name):
    return name.rpartition("}")[2]


def blocks_of(parent, styles):
    for element in parent:
        if element.tag == "p":
            text = text_of(element).strip()
            if text:
                yield mark_of(element, styles) + text
        elif element.tag == "tbl":
            yield table_of(element)
        elif element.tag not in SKIPPED:
            yield from blocks_of(element, styles)


def mark_of(paragraph, styles):
    style = next((styles.get(style.get("val"), "") for style in paragraph.iterfind("pPr/pStyle")), "")
    heading = re.match(r"heading (\d)", style, re.IGNORECASE)
    if heading:
        return "#" * int(heading[1]) + " "
    for level in paragraph.iterfind("pPr/numPr/ilvl"):
        return "  " * int(level.get("val")) + "- "
    return "- " if re.match("List (Bullet|Number)", style) else ""


def table_of(table):
    rows = [[text_of(cell).strip() for cell in nearest(row, "tc")] for row in nearest(table, "tr")]
    rows[1:1] = [["---"] * len(head) for head in rows[:1]]
    return "\n".join(f"| {' | '.join(cells)} |" for cells in rows)


def nearest(parent, tag):
    """Without those of a table within the table."""
    for element in parent:
        if element.tag == tag:
            yield element
        else:
            yield from nearest(element, tag)


def text_of(element):
    if element.tag == "t":
        return element.text or ""
    if element.tag in ("tab", "br", "cr"):
        return " "
    text = "".join(text_of(child) for child in element if child.tag not in SKIPPED)
    return text + " " if element.tag == "p" else text  # text boxes and cells have several


main()
